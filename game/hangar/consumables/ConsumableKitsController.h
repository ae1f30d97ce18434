/*
 * Declares the object that both keeps the kit catalogue current and sells from it. The constructor
 * subscribes to the server's data, whose handlers write the model; cards call BuyKit and follow
 * the purchase through the events of the interface.
 */
#pragma once

#include "engine/services/Lifecycle.h"
#include "game/economy/ServerDataSubscriptions.h"
#include "game/hangar/consumables/ConsumableShop.h"
#include "game/hangar/consumables/IConsumableKitsController.h"
#include "game/ports/IConsumableKitsModel.h"
#include "game/ports/IEntity.h"

class ConsumableKitsModel;

/// Lives as long as the application. It also keeps the kits and their discounts in step with the server.
class ConsumableKitsController : public engine::Object,
                                 public engine::Disposable,
                                 public IConsumableKitsController {
public:
    ConsumableKitsController(IProfile& profile, ConsumableKitsModel& consumableKitsModel,
                             IServerDataSource& serverDataSource, Entities::IEntityFactory& entityFactory,
                             ConsumableShop& shop);
    void Dispose() override { serverData.Clear(); }

    // `shownPrice` is the amount checked against the player's money and sent with the request.
    void BuyKit(const ConsumableKitsInfoModel& kit, const VQ::Price& shownPrice) override;

private:
    void ProcessServerData(engine::Value& options);
    void ProcessProfileData(engine::Value& data);
    // Takes the map by value, so the model's own map can be passed in and then replaced.
    void ApplyDiscounts(IConsumableKitsModel::InfoModelMap kits, const engine::Value& data);
    void Buy(const ConsumableKitsInfoModel& kit, const VQ::Price& shownPrice);

    IProfile& profile;
    ConsumableKitsModel& consumableKitsModel;
    ServerDataSubscriptions serverData;
    Entities::IEntityFactory& entityFactory;
    ConsumableShop& shop;
};
