#include "game/start/BattleInstaller.h"

#include "game/audio/RandomItemsGetterLimiterAudioClips.h"
#include "game/battle/BattleController.h"
#include "game/battle/BonusDispatcher.h"
#include "game/battle/GameManager.h"
#include "game/battle/Map.h"
#include "game/battle/PlatoonMatchMaker.h"
#include "game/bots/BotBehaviour.h"
#include "game/hud/HelpCallBattleViewModel.h"
#include "game/hud/MainBattleStateModel.h"
#include "game/hud/MainBattleStateViewModel.h"
#include "game/hud/Notifier.h"
#include "game/hud/ProlongBattleViewModel.h"
#include "game/hud/TankIndicators.h"
#include "game/model/IProfile.h"
#include "game/social/RoomPlatoonPlayersCounter.h"
#include "game/ui/CursorManager.h"
#include "game/ui/InputWrapper.h"
#include "game/ui/MouseInputAllowedSignal.h"
#include "game/util/PositionFocusedSignal.h"
#include "game/vehicle/BattleCameraInstaller.h"
#include "game/vehicle/CameraControlLockedSignal.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/BattleConsumable.h"
#include "game/weapons/ShellPool.h"
#include "game/weapons/ShellPoolManager.h"

using engine::Container;

ENGINE_MEMBERS(BattleInstaller, engine::Installer) {
    members.Service(&BattleInstaller::profile);
    members.OptionalService(&BattleInstaller::matchMaker);
    members.Field("defaultUISettings", &BattleInstaller::defaultUISettings);
}

namespace {

void OnMouseInputAllowed(const MouseInputAllowedSignal& signal) {
    InputWrapper::ApplyMouseBattleInputRules(signal.InputAllowed);
}

}  // namespace

void BattleInstaller::InstallBindings(Container& c) {
    c.DeclareSignal<PositionFocusedSignal>();
    c.DeclareSignal<MouseInputAllowedSignal>();
    c.DeclareSignal<CameraControlLockedSignal>();
    c.GetSignals().Add<MouseInputAllowedSignal>(&OnMouseInputAllowed);
    c.Bind<UISettings>().Instance(defaultUISettings);
    c.Bind<UIFrame>()
        .WithInterfaces<IUIFrame>()
        .From([settings = defaultUISettings](Container& scope) -> UIFrame& {
            return settings->CreateUIInstance(scope);
        })
        .AtStart();
    if (profile->MouseControlledCamera()) c.Bind<CursorManager>().OnOwnObject().AtStart();
    c.Bind<Map>().FromScene();
    InstallBattleCamera(c);
    c.Bind<GameManager>().FromScene().AtStart();
    c.Bind<BattleController>().WithInterfaces<IBattleController>().FromScene().AtStart();
    c.Bind<TankIndicators>().FromScene();
    c.Bind<Notifier>().FromScene().AtStart();
    c.Bind<BonusDispatcher>().FromScene().AtStart();
    if (dynamic_cast<PlatoonMatchMaker*>(matchMaker)) c.Bind<RoomPlatoonPlayersCounter>().AtStart();
    c.Bind<BattleConsumable::Factory>();
    c.Bind<TankBotAI::Factory>();
    c.Bind<BotBehaviour::Factory>();
    c.Bind<ShellPool::Factory>();
    c.Bind<ShellPoolManager>();
    c.Bind<RandomItemsGetterLimiterAudioClips>();
    c.Bind<VehicleController::Factory>();
    c.Bind<MainBattleStateViewModel>().AtStart();
    c.Bind<ProlongBattleViewModel>().AtStart();
    c.Bind<HelpCallBattleViewModel>().AtStart();
    c.Bind<MainBattleStateModel>().AtStart();
}
