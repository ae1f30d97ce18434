/*
 * Brings the prolongation terms from the server's data into the model and carries out each
 * purchase. ProcessServerData fills the model when game data arrives, and CanBuyProlong and
 * ProlongGame then work from the model's current cost. A purchase takes the gold first, then
 * raises the next cost, extends the battle, informs the battle server, raises OnProlongGame and
 * reports to analytics. Initialize and Dispose bracket the time in which server data is listened
 * to.
 */
#include "game/battle/prolong/ProlongBattleController.h"

#include "game/battle/BattleController.h"
#include "game/battle/prolong/IProlongBattleModel.h"
#include "game/model/IProfile.h"
#include "game/model/IServerDataSource.h"
#include "game/ports/ISceneLauncher.h"
#include "game/server/BattleServer.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/services/analytics/AppMetricaWrapper.h"
#include "game/util/CollectionExtensions.h"

using engine::Value;

namespace {

/// 0, with a logged error, when it is missing.
template <class T>
T Read(const Value& section, std::string_view key) {
    // Value-initialized, so a number is 0 even if Extract writes nothing.
    T value{};
    CollectionExtensions::Extract(section, key, value);
    return value;
}

}  // namespace

ProlongBattleController::ProlongBattleController(IProfile& profile, IServerDataSource& serverDataSource,
                                                 IProlongBattleModel& prolongBattleModel,
                                                 BattleServer& battleServer, ISceneLauncher& sceneLauncher)
    : profile(profile),
      serverDataSource(serverDataSource),
      prolongBattleModel(prolongBattleModel),
      battleServer(battleServer),
      sceneLauncher(sceneLauncher) {}

void ProlongBattleController::Initialize() {
    serverDataSource.GameServerDataProcessor().Subscribe({this, &ProlongBattleController::ProcessServerData});
}

void ProlongBattleController::Dispose() {
    // Names the same object and method as Initialize did, so that the processor stops calling this
    // controller.
    serverDataSource.GameServerDataProcessor().Unsubscribe(
        {this, &ProlongBattleController::ProcessServerData});
}

void ProlongBattleController::ProcessServerData(Value& options) {
    // The terms may be nested under "GameData" or lie directly in the options.
    const Value& section = options.Has("GameData") ? options["GameData"] : options;
    prolongBattleModel.SetIsProlongEnabled(
        CollectionExtensions::ExtractOrDefault(section, "isProlongTimeEnabled", false));
    // When the offer is off, the other terms keep their former values, so check IsProlongEnabled
    // before relying on them.
    if (!prolongBattleModel.IsProlongEnabled()) return;
    prolongBattleModel.SetTimeRemainsToShowProlong(Read<float>(section, "prolongTimeShow"));
    prolongBattleModel.SetStartedProlongPrice(Read<int>(section, "prolongationPrice"));
    prolongBattleModel.SetProlongIncreaseRatio(Read<float>(section, "prolongationIncreaseRatio"));
    prolongBattleModel.SetProlongTimeAdditional(Read<float>(section, "prolongTimeAddition"));
    // Each delivery of enabled terms puts the cost back to the first purchase's price and drops
    // the raises made so far. It has to follow SetStartedProlongPrice, whose value it reads.
    prolongBattleModel.SetCurrentProlongCost(prolongBattleModel.StartedProlongPrice());
}

bool ProlongBattleController::CanBuyProlong() const {
    return profile.CanBuy(VQ::Price::Gold(prolongBattleModel.CurrentProlongCost()));
}

void ProlongBattleController::ProlongGame() {
    // Read before the model raises it: the write-off, the battle server and the analytics must all
    // get the price of this purchase, not of the next.
    const int cost = prolongBattleModel.CurrentProlongCost();
    // The battle is tested first, so outside of one the write-off isn't even tried and no gold is
    // lost.
    if (!BattleController::PlayerInBattle() || !profile.WriteoffBalance(VQ::Price::Gold(cost))) return;
    prolongBattleModel.UpdateCurrentProlongCost();
    BattleController::Instance->ProlongGameForMoney(prolongBattleModel.ProlongTimeAdditional());
    battleServer.BuyGameProlongation(cost);
    // Listeners run after the cost is raised and the time is added, so CurrentProlongCost already
    // gives them the next price.
    OnProlongGame();
    ReportPurchase(cost);
}

void ProlongBattleController::ReportPurchase(int gold) const {
    using namespace AnalyticsEnums;
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(Category::GameProlongationBuying)
                                   .SetAction(Subject::MapName, sceneLauncher.CurrentMap().value_or(MapId()))
                                   .SetLabel(Subject::VehicleID, profile.InstalledVehicle())
                                   .SetValue(profile.Level()));
    AnalyticsWrapper::LogBuying(AnalyticsBuyingParameters()
                                    .SetType(Category::GameProlongationBuying)
                                    .SetCurrencyAndPrice(VQ::Price::Gold(gold)));
    AppMetricaWrapper::ReportEvent(AppMetricaWrapper::Events::Buying)
        .Next(AppMetricaWrapper::ParameterLevel1::InGame)
        .Next(AppMetricaWrapper::ParameterLevel2::GameProlongation)
        .AddLevelInValue()
        .Send();
}
