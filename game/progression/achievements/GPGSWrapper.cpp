/*
 * Turns changes of the player's silver and gold into events for the platform's game service. Each
 * money event brings the new totals, which are compared with those of the last report, and the
 * difference is sent as getting or spending. While the service is out of reach the old totals
 * stay, so the next report covers the whole change since then.
 */
#include "game/progression/achievements/GPGSWrapper.h"

#include "engine/base/Log.h"
#include "game/app/Events.h"
#include "game/hangar/HangarController.h"
#include "game/model/GameData.h"
#include "game/progression/achievements/Achievements.h"
#include "game/services/ServiceSettings.h"

using enum ServiceSettingsKeys::Field;

namespace {

/// Null outside of the hangar, and until its windows are there.
IPlatformGameService* GameService() {
    const auto& hangar = HangarController::Instance;
    return hangar && hangar->IsInitialized() && Achievements::Instance ? Achievements::Instance->Service()
                                                                       : nullptr;
}

void ReportDifference(int previous, int total, ServiceSettingsKeys::Field getting,
                      ServiceSettingsKeys::Field spending) {
    // Zero stands for a total that is not yet known: a first 500 sends nothing, and a following
    // 450 sends 50 to the spending event.
    if (previous == 0 || previous == total) return;
    const std::string eventId = ServiceSettings::Services->Get(ServiceSettingsKeys::Service::GooglePlayGames,
                                                               total > previous ? getting : spending);
    // Widened to 64 bits before subtracting, so the difference cannot overflow.
    GameService()->IncrementEvent(eventId, std::abs(std::int64_t{total} - previous));
}

}  // namespace

GPGSWrapper::GPGSWrapper() {
    subscriptions.Add(EventId::ProfileMoneyChange, {this, &GPGSWrapper::OnMoneyChange});
}

void GPGSWrapper::OnMoneyChange(EventId, EventInfo* info) {
    const auto totals = info->As<MoneyEvent>();
    LogBalanceChange(totals.silver, totals.gold);
}

void GPGSWrapper::LogBalanceChange(int silverTotal, int goldTotal) {
    if (GameData::IsGame(Game::AmazonBuild) || GameData::IsGame(Game::XiaomiBuild) || !GameService()) return;
    if (GameService()->IsSignedIn()) return ReportDifferences(silverTotal, goldTotal);
    Achievements::Instance->AuthenticateIfNeeded(
        [self = engine::Handle(this), silverTotal, goldTotal](bool success) {
            if (!success) {
                engine::LogError(
                    "Cant LogBalanceChange silver: {0}, gold: {1} because social authentication failed!",
                    silverTotal, goldTotal);
            } else if (self && GameService()) {
                // The player may have left the hangar during the sign-in, so the service is looked
                // up again.
                self->ReportDifferences(silverTotal, goldTotal);
            }
        });
}

void GPGSWrapper::ReportDifferences(int silverTotal, int goldTotal) {
    accountId = GameService()->AccountId();
    // The exchange stores the new total and passes on the old one, so the next difference starts
    // from here.
    ReportDifference(std::exchange(previousSilverAmountTotal, silverTotal), silverTotal,
                     GettingSilverEventKey, SpendingSilverEventKey);
    ReportDifference(std::exchange(previousGoldAmountTotal, goldTotal), goldTotal, GettingGoldEventKey,
                     SpendingGoldEventKey);
}
