// Consumables are bought in packs and used up in battles; super weapons are rented by the hour. Kits bundle both.
#include "servers/game/features/Consumables.h"

#include <algorithm>
#include <cmath>

#include "servers/game/features/Shop.h"

using engine::Value;

namespace {

// Keeps a player's stock as a table in his profile, keyed by the consumable's id as text, each
// entry with an id, a count and a "deathTime". Both purchase requests check that the item is on
// sale, take the payment and only then grant, through GrantConsumable. Loading a player sweeps out
// spent entries, and UseConsumable takes units one by one. Entries are edited in place inside the
// profile, so each change is followed by Touch on the stock.
constexpr std::string_view kStock = "Consumables";
/// The "deathTime" of what doesn't expire: clients hold it as a 32-bit number.
constexpr std::int64_t kNever = INT32_MAX;

Value FindConsumable(const Catalogue& catalogue, std::int64_t id) {
    return FindRecord(catalogue.Rule("TanksData")["consumables"], id);
}

Value PriceFor(const Call& call, const Value& listed) {
    Require(listed.IsTable());
    return Price(listed["currency"].ToText(), listed["value"].ToLong() * PriceMultiplier(call));
}

/// {consumableId, price}
void BuyConsumable(Call& call) {
    const std::int64_t id = call.form.Number("consumableId");
    const Value consumable = FindConsumable(call.catalogue, id);
    RequireOnSale(consumable, *call.player);
    Pay(call, PriceFor(call, consumable["price"]));
    // The amount's unit depends on the kind: hours from "lifetime" for a super weapon, units from
    // "countToBuy" for the rest.
    GrantConsumable(call, id,
                    consumable[consumable["isSuperWeapon"].ToBool() ? "lifetime" : "countToBuy"].ToDouble());
}

/// {kitId, price}
void BuyKit(Call& call) {
    Player& player = *call.player;
    const std::int64_t id = call.form.Number("kitId");
    const Value kit = FindRecord(call.catalogue.Rule("TanksData")["kits"], id);
    RequireOnSale(kit, player);
    Pay(call, PriceFor(call, kit["price"]), "KitOffers", id);
    for (const Value& item : kit["items"].Items()) {
        const Value& content = item["consumable"];
        // A VIP falls back to the ordinary amount when the item lists none for him.
        const bool hasVipAmount = player.IsVip() && content.Has("vipAmount");
        GrantConsumable(call, content["id"].ToLong(),
                        content[hasVipAmount ? "vipAmount" : "amount"].ToDouble());
    }
}

/// What is used up or has expired leaves the stock, and so frees its battle slot.
void RemoveExpired(Call& call, Player& player) {
    // Keys are gathered first, since removing entries inside the loop would change the table that
    // it walks.
    std::vector<std::string> expired;
    for (const auto& [key, item] : player[kStock].Members()) {
        if (item["count"].ToLong() <= 0 || item["deathTime"].ToDouble() <= ClientTime(call))
            expired.push_back(key);
    }
    for (const std::string& key : expired)
        Value(player[kStock]).Remove(key);
    if (!expired.empty()) player.Touch(kStock);
}

const RegisterFeature consumables({.name = "consumables",
                                   .requests = {{"/shop/buyConsumable", Access::Player, BuyConsumable},
                                                {"/shop/buyKit", Access::Player, BuyKit}},
                                   .onPlayerLoaded = RemoveExpired});

}  // namespace

void GrantConsumable(Call& call, std::int64_t consumableId, double amount) {
    const Value consumable = FindConsumable(call.catalogue, consumableId);
    Require(consumable.IsTable());
    Player& player = *call.player;
    const std::string key = std::to_string(consumableId);
    const Value owned = player[kStock][key];
    std::int64_t count = owned["count"].ToLong() + static_cast<std::int64_t>(amount), deathTime = kNever;
    if (consumable["isSuperWeapon"].ToBool()) {
        // A rental that still runs is extended from its end, an expired or new one starts now. At
        // time 1000, two more hours on an end of 5000 give 12200; on an end of 400 they give 8200.
        const double start = std::max(ClientTime(call), owned["deathTime"].ToDouble());
        // Rentals don't add up in the count. It stays 1 so that RemoveExpired drops the entry by
        // time alone.
        count = 1;
        deathTime = std::min(static_cast<std::int64_t>(start + amount * 3600), kNever);
    }
    Value(player[kStock])
        .Set(key, Value::Table({{"id", consumableId}, {"count", count}, {"deathTime", deathTime}}));
    player.Touch(kStock);
}

bool UseConsumable(const Catalogue& catalogue, Player& player, std::int64_t consumableId) {
    Value owned = player[kStock][std::to_string(consumableId)];
    // For a super weapon, having the entry is enough, and its count stays untouched.
    if (FindConsumable(catalogue, consumableId)["isSuperWeapon"].ToBool()) return owned.IsTable();
    if (owned["count"].ToLong() <= 0) return false;
    // A count that reaches 0 stays in the stock until RemoveExpired next runs; until then the
    // check above refuses it.
    owned.Set("count", owned["count"].ToLong() - 1);
    player.Touch(kStock);
    return true;
}
