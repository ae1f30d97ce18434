/*
 * Fills a battle's container: first the signals, then the window frame, the camera, the
 * controllers and the other parts, mostly through one Bind function for each area. What is
 * installed depends on the profile in a single place, the cursor manager.
 */
#include "game/start/BattleInstaller.h"

#include "game/audio/Bindings.h"
#include "game/battle/Bindings.h"
#include "game/consumables/Bindings.h"
#include "game/hud/Bindings.h"
#include "game/model/IProfile.h"
#include "game/render/Bindings.h"
#include "game/screens/CursorManager.h"
#include "game/social/Bindings.h"
#include "game/ui/input/InputWrapper.h"
#include "game/ui/input/MouseInputAllowedSignal.h"
#include "game/util/PositionFocusedSignal.h"
#include "game/vehicle/Bindings.h"
#include "game/vehicle/camera/BattleCameraInstaller.h"
#include "game/vehicle/camera/CameraControlLockedSignal.h"
#include "game/weapons/Bindings.h"

using engine::Container;

// Both members must be filled before InstallBindings runs, since it dereferences the profile and
// passes on the settings.
ENGINE_MEMBERS(BattleInstaller, engine::Installer) {
    members.Service(&BattleInstaller::profile);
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
    // A free function, so this subscription depends on no object's lifetime.
    c.GetSignals().Add<MouseInputAllowedSignal>(&OnMouseInputAllowed);
    BindWindowFrame(c, defaultUISettings);
    // Decided once, at installation: a later change of the camera setting neither adds nor removes
    // the manager.
    if (profile->MouseControlledCamera()) c.Bind<CursorManager>().OnOwnObject().AtStart();
    BindMap(c);
    InstallBattleCamera(c);
    BindBattleControllers(c);
    BindIndicators(c);
    BindBonuses(c);
    BindPlatoonCounter(c);
    BindBattleConsumables(c);
    BindShells(c);
    BindBattleSounds(c);
    BindScenery(c);
    SetUpSceneryLayers();
    BindVehicleFactory(c);
    BindHudModels(c);
    BindHelpCallInBattle(c);
}
