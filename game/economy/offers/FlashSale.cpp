/*
 * Takes a flash sale from the profile, stores it in the model and decides when to ask for its
 * window. While that window is open, a timer watches for the sale's end. The two event
 * subscriptions, for the hangar and the timer, are each removed as soon as they have done their
 * work.
 */
#include "game/economy/offers/FlashSale.h"

#include "game/model/GameData.h"
#include "game/ui/widgets/Countdown.h"
#include "game/util/JsonPrefs.h"

namespace {
constexpr int kTestSaleSeconds = 30;
}

ENGINE_MEMBERS(FlashSaleModel, ModelBase) {}

FlashSale FlashSale::Parse(const engine::Value& profileData) {
    // The braces matter: with round brackets C++ would read this line as a function declaration.
    const JsonPrefs data{engine::Value(profileData)};
    if (!data.Contains("FlashSale/id")) return {};
    return {data.ValueString("FlashSale/id"), data.ValueInt("FlashSale/lifetimeEnd")};
}

void FlashSaleModel::InitializeParameters(const FlashSale& next) {
    Set(sale.Id, next.Id, "FlashSaleItemId");
    Set(sale.LifeTimeEnd, next.LifeTimeEnd, "LifeTimeEnd");
}

FlashSaleController::FlashSaleController(FlashSaleModel& model, IServerDataSource& source, GameData& gameData)
    : model(model), gameData(gameData), serverData(source) {
    serverData.OnProfileOrChanges({this, &FlashSaleController::ProcessProfileData});
}

void FlashSaleController::Dispose() {
    serverData.Clear();
    subscriptions.Clear();
}

void FlashSaleController::ProcessProfileData(engine::Value& profileData) {
    const FlashSale sale = FlashSale::Parse(profileData);
    // Repeated profile messages stop here, so a known sale doesn't open its window again. A
    // changed end time counts as a new sale.
    if (sale == model.Sale()) return;
    model.InitializeParameters(sale);
    if (sale.Id.empty())
        subscriptions.Remove(EventId::AfterHangarInit);
    else if (gameData.IsHangarScene())
        OnNavigateToFlashSale();
    else
        subscriptions.Add(EventId::AfterHangarInit, {this, &FlashSaleController::OnHangarInit});
}

void FlashSaleController::OnHangarInit(EventId, EventInfo*) {
    // Unsubscribes first, or every later hangar would ask for the window again.
    subscriptions.Remove(EventId::AfterHangarInit);
    OnNavigateToFlashSale();
}

void FlashSaleController::OnOpenFlashSaleWindow() {
    subscriptions.Add(EventId::TimerTick, {this, &FlashSaleController::CheckForEnd});
}

void FlashSaleController::CheckForEnd(EventId, EventInfo*) {
    if (SecondsUntil(model.LifeTimeEnd()) > 0) return;
    subscriptions.Remove(EventId::TimerTick);
    OnFlashSaleExpired();
}

void FlashSaleController::TestFlashSale(std::string key) {
    const int now = static_cast<int>(GameData::CorrectedCurrentTimeStamp());
    // With the clock at 1000 the sale ends at 1030. The window is asked for at once, without the
    // hangar check.
    model.InitializeParameters({std::move(key), now + kTestSaleSeconds});
    OnNavigateToFlashSale();
}
