#include "game/hud/status/ProlongBattleViewModel.h"

#include "game/app/Clock.h"
#include "game/battle/BattleController.h"
#include "game/battle/prolong/IProlongBattleController.h"
#include "game/battle/prolong/IProlongBattleModel.h"
#include "game/ui/localization/Localizer.h"
#include "game/vehicle/VehicleController.h"

ENGINE_MEMBERS(ProlongBattleViewModel, ViewModelBase) {
    using Self = ProlongBattleViewModel;
    members.Property("IsProlongEnabled", &Self::IsProlongEnabled);
    members.Property("IsProlongShowing", &Self::IsProlongShowing);
    members.Property("ProlongBattleString", &Self::ProlongBattleString);
    members.Property("CurrentProlongCost", &Self::CurrentProlongCost);
    members.Property("IsCriticalTime", &Self::IsCriticalTime);
    members.Property("CanProlong", &Self::CanProlong);
    members.Operation("ProlongBattle", &Self::ProlongBattle);
    members.Operation("ShowProlong", &Self::ShowProlong);
    members.Operation("HideProlong", &Self::HideProlong);
    members.Step("UpdateProlongState", &Self::UpdateProlongState)
        .OnEvent({EventId::TimerTick, EventId::MyVehicleRespawned});
    members.Step("OnBattleEnd", &Self::OnBattleEnd).OnEvent({EventId::BattleEnd});
}

void ProlongBattleViewModel::Initializing() {
    const int minutes = static_cast<int>(prolongBattleModel.ProlongTimeAdditional()) / Clock::MINUTE_SECONDS;
    UpdateCost();
    Set(isProlongEnabled, prolongBattleModel.IsProlongEnabled(), "IsProlongEnabled");
    Set(prolongBattleString,
        Localizer::GetText("lblProlongGamePrompt", minutes, Localizer::GetText("TimeMinutes")),
        "ProlongBattleString");
}

bool ProlongBattleViewModel::CanProlong() const {
    const VehicleController* const vehicle = BattleController::MyVehicle();
    return prolongBattleModel.IsProlongEnabled() && prolongBattleController.CanBuyProlong() && vehicle &&
           !vehicle->DoubleExperience();
}

void ProlongBattleViewModel::UpdateProlongState() {
    const int remaining = BattleController::TimeRemaining();
    if (remaining <= kLastSeconds || BattleController::IsBattleFinished()) {
        SetIsProlongShowing(false);
        SetIsCriticalTime(false);
    } else if (static_cast<float>(remaining) <= prolongBattleModel.TimeRemainsToShowProlong()) {
        SetIsCriticalTime(true);
        SetIsProlongShowing(CanProlong());
    }
}

void ProlongBattleViewModel::ProlongBattle() {
    SetIsProlongShowing(false);
    prolongBattleController.ProlongGame();
    UpdateCost();
    SetIsCriticalTime(false);
}

void ProlongBattleViewModel::OnBattleEnd() {
    prolongBattleModel.SetCurrentProlongCost(prolongBattleModel.StartedProlongPrice());
    SetIsProlongShowing(false);
}

void ProlongBattleViewModel::UpdateCost() {
    Set(currentProlongCost, prolongBattleModel.CurrentProlongCost(), "CurrentProlongCost");
}
