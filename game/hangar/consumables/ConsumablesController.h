/*
 * Declares the controller that sells consumables and leads into battle. From construction to
 * Dispose it listens to the server's data, and ProcessServerData turns that into the catalogue.
 * Purchases and toggles are announced through the events of the interface.
 */
#pragma once

#include "engine/services/Lifecycle.h"
#include "game/hangar/consumables/ConsumableShop.h"
#include "game/hangar/consumables/IConsumablesController.h"

class ConsumablesModel;
class IConsumableDataParser;
class IServerDataSource;

/// Lives as long as the application. It also fills the catalogue from the server's options.
class ConsumablesController : public engine::Object,
                              public engine::Disposable,
                              public IConsumablesController {
public:
    ConsumablesController(IProfile& profile, ConsumablesModel& consumablesModel,
                          IServerDataSource& serverDataSource, IConsumableDataParser& consumableDataParser,
                          ConsumableShop& shop);
    void Dispose() override;

    void ToggleConsumable(const IConsumableInfoModel& consumable) override;
    // If the player lacks the VIP status for the item, he is offered VIP instead and nothing is
    // bought.
    void BuyConsumable(const IConsumableInfoModel& consumable) override;
    void SetMapParams(MapId map, ISceneLauncher::ExtraBindings bindings) override;
    void EnterBattle() override;
    void SaveInventory() override;

private:
    void ProcessServerData(engine::Value& options);
    void Buy(int id, const VQ::Price& price);

    IProfile& profile;
    ConsumablesModel& consumablesModel;
    IServerDataSource& serverDataSource;
    IConsumableDataParser& consumableDataParser;
    ConsumableShop& shop;
    // With this value and no extra bindings, EnterBattle works even before SetMapParams has been
    // called.
    MapId mapId = MapId::random_map;
    ISceneLauncher::ExtraBindings extraBindings;
};
