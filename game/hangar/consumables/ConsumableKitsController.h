#pragma once

#include "engine/services/Lifecycle.h"
#include "game/hangar/consumables/ConsumableShop.h"
#include "game/hangar/consumables/IConsumableKitsController.h"
#include "game/ports/IEntity.h"

class ConsumableKitsModel;
class IServerDataSource;

/// Lives as long as the application. It also fills the kits and their discounts from the server's options.
class ConsumableKitsController : public engine::Object,
                                 public engine::Disposable,
                                 public IConsumableKitsController {
public:
    ConsumableKitsController(IProfile& profile, ConsumableKitsModel& consumableKitsModel,
                             IServerDataSource& serverDataSource, Entities::IEntityFactory& entityFactory,
                             ConsumableShop& shop);
    void Dispose() override;

    void BuyKit(const ConsumableKitsInfoModel& kit) override;

private:
    void ProcessServerData(engine::Value& options);
    void Buy(const ConsumableKitsInfoModel& kit);

    IProfile& profile;
    ConsumableKitsModel& consumableKitsModel;
    IServerDataSource& serverDataSource;
    Entities::IEntityFactory& entityFactory;
    ConsumableShop& shop;
};
