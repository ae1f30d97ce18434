/*
 * Holds a cruise control switch that Tick flips on the input action and the death of the own
 * vehicle clears.
 */
#include "game/hud/controls/MainBattleStateModel.h"

#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/model/IProfile.h"
#include "game/ui/input/InputWrapper.h"
#include "game/ui/input/KeymapActions.h"

MainBattleStateModel::MainBattleStateModel(IProfile& profile) : profile(profile) {
    subscriptions.Add(EventId::VehicleKilled, {this, &MainBattleStateModel::OnVehicleKilled});
}

bool MainBattleStateModel::CruiseControlIsOn() const {
    // Turning the option off in the profile masks the switch without clearing it, so turning it on
    // again can make this true without a key press.
    return cruiseControlIsOn && profile.CruiseControl();
}

void MainBattleStateModel::OnVehicleKilled(EventId, EventInfo* info) {
    if (info->As<KillEvent>().victimId == BattleController::MyPlayerId()) SetCruiseControlIsOn(false);
}

void MainBattleStateModel::Tick() {
    if (profile.CruiseControl() && InputWrapper::GetButtonDown(KeymapActions::CRUISE_CONTROL))
        SetCruiseControlIsOn(!cruiseControlIsOn);
}
