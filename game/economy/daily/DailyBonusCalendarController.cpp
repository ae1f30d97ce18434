/*
 * Feeds the daily bonus models from server data, opens the bonus page when a bonus is waiting, and
 * claims it. Options fill the list of days, and profile data fills the player's progress. A claim
 * sends one request at a time, then reports the gain to analytics and calls the caller back. The
 * models are not changed by the claim itself: new progress comes in through the profile
 * subscription.
 */
#include "game/economy/daily/DailyBonusCalendarController.h"

#include "game/model/IProfile.h"
#include "game/server/ShowError.h"
#include "game/services/analytics/AnalyticsWrapper.h"

DailyBonusCalendarController::DailyBonusCalendarController(DailyBonusDataParser& parser,
                                                           DailyBonusOptionsModel& optionsModel,
                                                           DailyBonusProfileDataModel& profileDataModel,
                                                           IServerDataSource& source, IProfile& profile,
                                                           Http::IManager& http, IMessageBox& messageBox)
    : parser(parser),
      optionsModel(optionsModel),
      profileDataModel(profileDataModel),
      profile(profile),
      http(http),
      messageBox(messageBox),
      serverData(source) {
    serverData.OnOptions({this, &DailyBonusCalendarController::ProcessServerData});
    serverData.OnProfileOrChanges({this, &DailyBonusCalendarController::ProcessProfileData});
    subscriptions.Add(EventId::AfterHangarInit, {this, &DailyBonusCalendarController::OnHangarInit});
}

void DailyBonusCalendarController::Dispose() {
    serverData.Clear();
    subscriptions.Clear();
}

void DailyBonusCalendarController::ProcessServerData(engine::Value& options) {
    optionsModel.InitializeDailyBonuses(parser.ParseOptionsData(options));
}

void DailyBonusCalendarController::ProcessProfileData(engine::Value& profileData) {
    // A change that carries no daily bonus data yields no progress, and the model then keeps what
    // it had.
    const auto progress = DailyBonusDataParser::ParseProfileData(profileData);
    if (progress)
        profileDataModel.InitializeParameters(progress->day, progress->missed, progress->isAvailable,
                                              progress->isTaken);
    // Updated even without progress, since the VIP status comes from the profile and not from this
    // data.
    profileDataModel.UpdateVipStatus(profile.IsPlayerVIP());
    // Looks at the data just received, so an unrelated profile change does not open the page
    // again.
    if (progress && progress->isAvailable) OnNavigateToDailyBonus();
}

void DailyBonusCalendarController::OnHangarInit(EventId, EventInfo*) {
    // The profile reads its data after the features have.
    profileDataModel.UpdateVipStatus(profile.IsPlayerVIP());
    // Asks the model this time, so a bonus that was reported before the hangar was ready opens the
    // page now.
    if (profileDataModel.BonusIsAvailable()) OnNavigateToDailyBonus();
}

void DailyBonusCalendarController::ReceiveDailyBonus(std::function<void()> successCallback) {
    // Sets the flag and tests its old value in one step. A second call during a claim returns
    // without a request, and its callback is dropped.
    if (std::exchange(isClaiming, true)) return;
    auto request = http.CreateRequest("/player/getDailyBattleBonus");
    request->Form().Add("playerId", std::to_string(profile.ID()));
    // The balances are captured before the request starts, to measure the gain later.
    const auto onResponse = [self = engine::Handle(this), silver = profile.Silver(), gold = profile.Gold(),
                             successCallback](Http::IResponse& response) {
        // The controller may be gone when the answer comes. Everything below is reached through
        // self, so nothing may run before this check.
        if (!self) return;
        // Cleared before the errors are looked at, so a failed claim can be tried again.
        self->isClaiming = false;
        if (response.HaveErrors())
            return Http::ShowErrorUnlessExplained(response, self->http, self->messageBox);
        self->ReportTaken(silver, gold);
        if (successCallback) successCallback();
    };
    // The same handler serves as both callbacks, so whichever runs clears the flag and checks for
    // errors.
    http.StartAsyncRequest(std::move(request), onResponse, onResponse);
}

void DailyBonusCalendarController::ReportTaken(int silverBefore, int goldBefore) const {
    using namespace AnalyticsEnums;
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(Category::DailyBonus)
                                   .SetAction(Action::Taken)
                                   .SetLabel(Subject::Day, profileDataModel.CurrentDay())
                                   .SetValue(profile.Level()));
    // Reports differences, not balances: 500 silver before and 800 now gives 300 earned.
    AnalyticsWrapper::LogCurrencyEarned(AnalyticsCurrencyParameters()
                                            .SetCurrency(VQ::Price::Silver(profile.Silver() - silverBefore))
                                            .SetCurrency(VQ::Price::Gold(profile.Gold() - goldBefore)));
}
