/*
 * Builds the catalogue of kits from the server's options, lays discounts over it and runs kit
 * purchases. Both kinds of server data end in ApplyDiscounts, which publishes the map through
 * ConsumableKitsModel; options bring new kit objects, while profile data only changes the
 * discounts of those already there. A purchase passes the VIP check, the money check and then
 * ConsumableShop::Send, with events for its start and its outcome.
 */
#include "game/hangar/consumables/ConsumableKitsController.h"

#include "engine/base/Log.h"
#include "game/hangar/consumables/ConsumableKitsModel.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/JsonPrefs.h"

using namespace CollectionExtensions;
using engine::Error;
using engine::Value;

ConsumableKitsController::ConsumableKitsController(IProfile& profile,
                                                   ConsumableKitsModel& consumableKitsModel,
                                                   IServerDataSource& serverDataSource,
                                                   Entities::IEntityFactory& entityFactory,
                                                   ConsumableShop& shop)
    : profile(profile),
      consumableKitsModel(consumableKitsModel),
      serverData(serverDataSource),
      entityFactory(entityFactory),
      shop(shop) {
    serverData.OnOptions({this, &ConsumableKitsController::ProcessServerData});
    serverData.OnProfileOrChanges({this, &ConsumableKitsController::ProcessProfileData});
}

void ConsumableKitsController::ProcessServerData(Value& options) {
    const Value& tanksData = std::as_const(options)["TanksData"];
    if (!tanksData.Has("kits")) throw Error("No consumableKits info presented in data received from server!");
    if (!tanksData["kits"].IsList()) throw Error("Invalid consKitsList info format in server data");

    IConsumableKitsModel::InfoModelMap kits;
    for (const Value& record : TablesIn(tanksData["kits"], "kits")) {
        try {
            auto kit = std::make_shared<ConsumableKitsInfoModel>(JsonPrefs(record), profile, entityFactory);
            // The first record with an id wins: of ids 7, 7 and 9, the second 7 is logged by the
            // catch below, and 9 still gets in.
            if (kits.Has(kit->Id())) throw Error("its id is taken");
            kits.Set(kit->Id(), kit);
        } catch (const Error& error) {
            engine::LogError("Consumable kit {0} is left out of the catalogue: {1}", record["id"],
                             error.what());
        }
    }
    ApplyDiscounts(std::move(kits), options);
}

void ConsumableKitsController::ProcessProfileData(Value& data) {
    // Without this key the data says nothing about offers, so the present discounts stay.
    if (data.Has("DiscountOfferItems")) ApplyDiscounts(consumableKitsModel.InfoModels(), data);
}

void ConsumableKitsController::ApplyDiscounts(IConsumableKitsModel::InfoModelMap kits, const Value& data) {
    // The data is taken as the full set of offers, so old ones go first: with kits 3 and 5
    // discounted and an offer for 5 alone, 3 ends up without one. The map may be a copy, but its
    // kits are shared with the model and change in place.
    for (const auto& [id, kit] : kits)
        kit->SetDiscount({});
    for (const Value& offer : data["DiscountOfferItems"]["KitOffers"].Items()) {
        if (const auto* kit = kits.Find(ExtractOrDefault(offer, "id", -1)))
            (*kit)->SetDiscount(DiscountInfo(JsonPrefs(offer)));
    }
    // Needed even if the kits are the same: the notification gets the cards rebuilt, and a card
    // fixes its discounted price when it is built.
    consumableKitsModel.InitializeParameters(std::move(kits));
}

void ConsumableKitsController::BuyKit(const ConsumableKitsInfoModel& kit, const VQ::Price& shownPrice) {
    if (!kit.VipCondition()) return shop.OfferVip();
    ConsumableShop::StartVipEventChain(kit.Id());
    // Capturing by reference works because IfAffordable runs the function before it returns. A kit
    // without a price isn't sold.
    if (kit.Price()) shop.IfAffordable(shownPrice, [&] { Buy(kit, shownPrice); });
}

void ConsumableKitsController::Buy(const ConsumableKitsInfoModel& kit, const VQ::Price& shownPrice) {
    OnConsumableKitBuying();
    shop.Send({"/shop/buyKit", "kitId", kit.Id(), shownPrice, *kit.Price(),
               AnalyticsEnums::Category::ConsumableKitBuying, AnalyticsEnums::Subject::KitID},
              [this](bool succeeded) {
                  (succeeded ? OnConsumableKitBoughtSuccess : OnConsumableKitBoughtFailed)();
              });
}
