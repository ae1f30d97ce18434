/*
 * Works out, when the player's vehicle appears, whether a help call may be sent from this battle,
 * and exposes the answer to the interface as a bound property. On the exit to the hangar it has
 * the controller withdraw the running call.
 */
#include "game/social/helpcalls/HelpCallBattleViewModel.h"

#include "game/battle/BattleController.h"
#include "game/model/IProfile.h"
#include "game/social/helpcalls/HelpCallOptionsModel.h"
#include "game/social/helpcalls/IHelpCallController.h"
#include "game/vehicle/VehicleController.h"

ENGINE_MEMBERS(HelpCallBattleViewModel, ViewModelBase) {
    using Self = HelpCallBattleViewModel;
    members.Property("CanHelpCallThisBattle", &Self::CanHelpCallThisBattle);
    members.Step("CheckHelpEnabledInThisBattle", &Self::CheckHelpEnabledInThisBattle)
        .OnEvent({EventId::MainVehicleAppeared});
    members.Step("StopHelpCall", &Self::StopHelpCall).OnEvent({EventId::OnExitToHangar});
}

void HelpCallBattleViewModel::CheckHelpEnabledInThisBattle() {
    const VehicleController* const vehicle = BattleController::MyVehicle();
    // The vehicle is tested before DoubleExperience is called on it, so without a vehicle the
    // answer is simply false.
    Set(canHelpCallThisBattle,
        profile.IsBattleTutorialCompleted() && vehicle && !vehicle->DoubleExperience() &&
            helpCallOptionsModel.IsEnabled(),
        "CanHelpCallThisBattle");
}

void HelpCallBattleViewModel::StopHelpCall() {
    helpCallController.StopHelpCall();
}
