/*
 * Registers the HUD's services with the container, in one function for the scene's indicators and
 * one for the models behind the panels.
 */
#include "game/hud/Bindings.h"

#include "engine/services/Container.h"
#include "game/battle/prolong/IProlongBattleController.h"
#include "game/battle/prolong/IProlongBattleModel.h"
#include "game/hud/BattleGUI.h"
#include "game/hud/controls/MainBattleStateViewModel.h"
#include "game/hud/indicators/TankIndicators.h"
#include "game/hud/notices/Notifier.h"
#include "game/hud/status/ProlongBattleViewModel.h"
#include "game/model/IProfile.h"

using engine::Container;

// All three are bound from the scene, and Notifier is the only one of them also marked AtStart.
void BindIndicators(Container& c) {
    c.Bind<BattleGUI>().FromScene();
    c.Bind<TankIndicators>().FromScene();
    c.Bind<Notifier>().FromScene().AtStart();
}

void BindHudModels(Container& c) {
    c.Bind<MainBattleStateViewModel>().AtStart();
    c.Bind<ProlongBattleViewModel>().AtStart();
    c.Bind<MainBattleStateModel>().WithInterfaces<IMainBattleStateModel>().AtStart();
}
