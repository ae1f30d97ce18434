/*
 * Fills the consumables catalogue from the server's options, sells consumables and starts battles.
 * Toggling only raises an event, as no slots are kept here. Buying goes through the VIP check, the
 * money check and the request, and the outcome is announced with the consumable's id. SetMapParams
 * stores the parameters that EnterBattle later hands to the hangar.
 */
#include "game/hangar/consumables/ConsumablesController.h"

#include "engine/base/Log.h"
#include "game/consumables/ConsumablesModel.h"
#include "game/consumables/IConsumableDataParser.h"
#include "game/hangar/HangarController.h"
#include "game/model/IProfile.h"
#include "game/model/IServerDataSource.h"
#include "game/util/CollectionExtensions.h"

using AnalyticsEnums::Category;
using AnalyticsEnums::Subject;
using engine::Error;
using engine::Value;

ConsumablesController::ConsumablesController(IProfile& profile, ConsumablesModel& consumablesModel,
                                             IServerDataSource& serverDataSource,
                                             IConsumableDataParser& consumableDataParser,
                                             ConsumableShop& shop)
    : profile(profile),
      consumablesModel(consumablesModel),
      serverDataSource(serverDataSource),
      consumableDataParser(consumableDataParser),
      shop(shop) {
    serverDataSource.GameServerDataProcessor().Subscribe({this, &ConsumablesController::ProcessServerData});
}

void ConsumablesController::Dispose() {
    serverDataSource.GameServerDataProcessor().Unsubscribe({this, &ConsumablesController::ProcessServerData});
}

void ConsumablesController::ProcessServerData(Value& options) {
    const Value& tanksData = std::as_const(options)["TanksData"];
    // Both checks throw before the model is touched, so it keeps the catalogue it had.
    if (!tanksData.Has("consumables"))
        throw Error("No consumable info presented in data received from server!");
    if (!tanksData["consumables"].IsList()) throw Error("Invalid consumable info format in server data");

    IConsumablesModel::InfoModelMap catalogue;
    for (const Value& record : CollectionExtensions::TablesIn(tanksData["consumables"], "consumables")) {
        try {
            auto consumable = consumableDataParser.LoadConsumableInfoModelFromData(record, profile);
            // Of two records with one id the first stays; the second is logged by the catch below
            // and the loop goes on.
            if (catalogue.Has(consumable->Id())) throw Error("its id is taken");
            catalogue.Set(consumable->Id(), consumable);
        } catch (const Error& error) {
            engine::LogError("Consumable {0} is left out of the catalogue: {1}", record["id"], error.what());
        }
    }
    consumablesModel.InitializeParameters(std::move(catalogue));
}

void ConsumablesController::ToggleConsumable(const IConsumableInfoModel& consumable) {
    OnConsumableToggled(consumable.Id());
}

void ConsumablesController::BuyConsumable(const IConsumableInfoModel& consumable) {
    if (!consumable.IsEnabledByVipStatus()) return shop.OfferVip();
    shop.LogEvent(Category::VIPConsumableClicked, Subject::ConsumableID, consumable.Id());
    // The lambda may capture by reference, because it runs before IfAffordable returns.
    shop.IfAffordable(consumable.Price(), [&] { Buy(consumable.Id(), consumable.Price()); });
}

void ConsumablesController::Buy(int id, const VQ::Price& price) {
    OnConsumableBuying();
    // `id` is captured by value, as the answer arrives after this call is over. The shown and the
    // reported price are the same here.
    shop.Send(
        {"/shop/buyConsumable", "consumableId", id, price, price, Category::ConsumableBuying,
         Subject::ConsumableID},
        [this, id](bool succeeded) { (succeeded ? OnConsumableBoughtSuccess : ConsumableBoughtFailed)(id); });
}

void ConsumablesController::SetMapParams(MapId map, ISceneLauncher::ExtraBindings bindings) {
    // Both are stored before the event, so a listener may call EnterBattle at once.
    mapId = map;
    extraBindings = std::move(bindings);
    MapParamsLoaded();
}

void ConsumablesController::EnterBattle() {
    // Needs a hangar to exist. The bindings are passed on, not moved, so a second battle can start
    // with the same ones.
    HangarController::Instance->EnterBattle(mapId, extraBindings);
}

void ConsumablesController::SaveInventory() {
    profile.SaveToServer();
}
