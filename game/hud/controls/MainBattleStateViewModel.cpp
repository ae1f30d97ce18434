/*
 * Registers the bound property and the step that refreshes it. The name in OnChange has to match
 * the one passed to Set.
 */
#include "game/hud/controls/MainBattleStateViewModel.h"

ENGINE_MEMBERS(MainBattleStateViewModel, ViewModelBase) {
    using Self = MainBattleStateViewModel;
    members.Property("CruiseControlIsOn", &Self::CruiseControlIsOn, &Self::SetCruiseControlIsOn);
    members.Source("mainBattleStateModel", &Self::mainBattleStateModel);
    members.Step("UpdateCruiseControlState", &Self::UpdateCruiseControlState).OnChange({"CruiseControlIsOn"});
}
