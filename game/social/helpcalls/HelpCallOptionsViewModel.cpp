/*
 * Copies help call state from the model into properties that the map window can bind to. Changes
 * in the model run the matching Update step, and each step passes its result to Set under the name
 * of the bound property. The remaining time also depends on the clock, so it is recomputed on
 * every TimerTick from the call held here.
 */
#include "game/social/helpcalls/HelpCallOptionsViewModel.h"

#include "game/app/Clock.h"
#include "game/app/EventId.h"
#include "game/model/GameData.h"

ENGINE_MEMBERS(HelpCallOptionsViewModel, ViewModelBase) {
    using Self = HelpCallOptionsViewModel;
    members.Property("IsEnabled", &Self::IsEnabled);
    members.Property("IsAnyDeathModeHelpCall", &Self::IsAnyDeathModeHelpCall);
    members.Property("IsAnyTeamModeHelpCall", &Self::IsAnyTeamModeHelpCall);
    members.Property("ObservableHelpCallExpirationTime", &Self::ObservableHelpCallExpirationTime);
    members.Property("ObservableHelpCallPlayerName", &Self::ObservableHelpCallPlayerName);
    members.Operation("StopObserveHelpCall", &Self::StopObserveHelpCall);
    members.Source("helpCallOptionsModel", &Self::helpCallOptionsModel);
    members.Step("UpdateEnableState", &Self::UpdateEnableState).OnChange({"IsEnabled"});
    members.Step("UpdateHelpCallAvailability", &Self::UpdateHelpCallAvailability)
        .OnChange({"IsAnyDeathModeHelpCall", "IsAnyTeamModeHelpCall"});
    members.Step("UpdateObservableHelpCallPlayerName", &Self::UpdateObservableHelpCallPlayerName)
        .OnChange({"ObservableHelpCall"});
    members
        .Step("UpdateObservableHelpCallExpirationTimeString",
              &Self::UpdateObservableHelpCallExpirationTimeString)
        .OnEvent({EventId::TimerTick});
}

void HelpCallOptionsViewModel::UpdateEnableState() {
    Set(isEnabled, helpCallOptionsModel->IsEnabled(), "IsEnabled");
}

void HelpCallOptionsViewModel::UpdateHelpCallAvailability() {
    Set(isAnyDeathModeHelpCall, helpCallOptionsModel->IsAnyDeathModeHelpCall(), "IsAnyDeathModeHelpCall");
    Set(isAnyTeamModeHelpCall, helpCallOptionsModel->IsAnyTeamModeHelpCall(), "IsAnyTeamModeHelpCall");
}

void HelpCallOptionsViewModel::UpdateObservableHelpCallPlayerName() {
    // The call is kept so that timer ticks can read it without asking the model; an ExpirationTime
    // changed in place shows at the next tick.
    observableHelpCall = helpCallOptionsModel->ObservableHelpCall();
    const bool hasCaller = observableHelpCall && observableHelpCall->Player;
    Set(observableHelpCallPlayerName, hasCaller ? observableHelpCall->Player->NickName : "",
        "ObservableHelpCallPlayerName");
    // Refreshed at once, or the new caller's name would stand beside the old call's time until the
    // next tick.
    UpdateObservableHelpCallExpirationTimeString();
}

void HelpCallOptionsViewModel::UpdateObservableHelpCallExpirationTimeString() {
    const double end = observableHelpCall ? observableHelpCall->ExpirationTime : 0;
    // The cast drops fractions: 10.9 seconds give 10, and 0.5 gives 0, which already shows as
    // empty text. Without a call, end is 0 and the result is negative, so the text is empty too.
    const auto secondsLeft = static_cast<std::int64_t>(end - GameData::CorrectedCurrentTimeStamp());
    Set(observableHelpCallExpirationTime, secondsLeft > 0 ? Clock::GetTimerString(secondsLeft, false) : "",
        "ObservableHelpCallExpirationTime");
}
