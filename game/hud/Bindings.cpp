#include "game/hud/Bindings.h"

#include "engine/services/Container.h"
#include "game/hud/HelpCallBattleViewModel.h"
#include "game/hud/MainBattleStateViewModel.h"
#include "game/hud/Notifier.h"
#include "game/hud/ProlongBattleViewModel.h"
#include "game/hud/TankIndicators.h"
#include "game/hud/controls/MainBattleStateModel.h"

using engine::Container;

void BindIndicators(Container& c) {
    c.Bind<TankIndicators>().FromScene();
    c.Bind<Notifier>().FromScene().AtStart();
}

void BindHudModels(Container& c) {
    c.Bind<MainBattleStateViewModel>().AtStart();
    c.Bind<ProlongBattleViewModel>().AtStart();
    c.Bind<HelpCallBattleViewModel>().AtStart();
    c.Bind<MainBattleStateModel>().AtStart();
}
