/*
 * Declares the link between the server's profile data and the stock model. It only borrows the
 * models and the data source, so they must outlive it, and Dispose must run before it is destroyed
 * because the subscribed handlers refer to it.
 */
#pragma once

#include "engine/base/Value.h"
#include "engine/services/Lifecycle.h"
#include "game/consumables/inventory/IConsumableInventoryController.h"

class ConsumableInventoryModel;
class IConsumablesModel;
class IServerDataSource;

class ConsumableInventoryController : public engine::Object,
                                      public engine::Disposable,
                                      public IConsumableInventoryController {
public:
    ConsumableInventoryController(ConsumableInventoryModel& inventoryModel,
                                  IConsumablesModel& consumablesModel, IServerDataSource& serverDataSource);
    void Dispose() override;

private:
    /* Serves both subscriptions, and only reads the data. */
    void ProcessProfileData(engine::Value& data);

    ConsumableInventoryModel& inventoryModel;
    IConsumablesModel& consumablesModel;
    IServerDataSource& serverDataSource;
};
