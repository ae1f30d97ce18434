// A short promotion of one product, which the server puts into the profile: {"FlashSale": {"id", "lifetimeEnd"}}.
#pragma once

#include "game/app/Dispatcher.h"
#include "game/economy/ServerDataSubscriptions.h"
#include "game/economy/offers/IFlashSaleController.h"
#include "game/ui/binding/ModelBase.h"

class GameData;

struct FlashSale {
    /// Any profile message without a sale ends the running one.
    static FlashSale Parse(const engine::Value& profileData);
    friend bool operator==(const FlashSale&, const FlashSale&) = default;

    std::string Id;       // the product's; empty for no sale
    int LifeTimeEnd = 0;  // in seconds since 1970
};

class FlashSaleModel : public ModelBase {
    ENGINE_CLASS(FlashSaleModel)
public:
    const FlashSale& Sale() const { return sale; }
    const std::string& FlashSaleItemId() const { return sale.Id; }
    int LifeTimeEnd() const { return sale.LifeTimeEnd; }
    void InitializeParameters(const FlashSale& next);

private:
    FlashSale sale;
};

/// Asks for the window once for each new sale: at once in the hangar, else when the next hangar has started.
class FlashSaleController : public engine::Object, public IFlashSaleController, public engine::Disposable {
public:
    FlashSaleController(FlashSaleModel& model, IServerDataSource& source, GameData& gameData);
    void Dispose() override;

    void OnOpenFlashSaleWindow() override;
    void OnCloseFlashSaleWindow() override { subscriptions.Remove(EventId::TimerTick); }
    void TestFlashSale(std::string key) override;

private:
    void ProcessProfileData(engine::Value& profileData);
    void OnHangarInit(EventId, EventInfo*);
    void CheckForEnd(EventId, EventInfo*);

    FlashSaleModel& model;
    GameData& gameData;
    ServerDataSubscriptions serverData;
    Dispatcher::Subscriptions subscriptions;
};
