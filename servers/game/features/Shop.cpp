// Vehicles, their modules, and the camouflages and decals that they rent.
#include "servers/game/features/Shop.h"

#include <algorithm>
#include <cmath>

#include "game/model/SharedRules.h"
#include "servers/game/features/Quests.h"
#include "servers/game/features/Sales.h"

using engine::Value;

namespace {

// Refuses the request when the player has no such vehicle, so callers use the result unchecked.
// Those that alter the record call Touch("Tanks") afterwards.
Value OwnedTank(const Player& player, std::int64_t tankId) {
    Require(player.Tank(tankId).IsTable());
    return player.Tank(tankId);
}

/// A flag is a number in older records and a boolean of another name in newer ones.
bool HasFlag(const Value& record, std::string_view number, std::string_view flag) {
    // The number wins whenever it is present, even at 0: a record with "hidden" 0 and "isHidden"
    // true counts as not hidden.
    return record.Has(number) ? record[number].ToLong() > 0 : record[flag].ToBool();
}

bool HasLevelFor(const Value& record, const Player& player) {
    return player.Level() >= record["availabilityLevel"].ToInt();
}

// --- Vehicles

/// {tankId, price}
void BuyTank(Call& call) {
    Player& player = *call.player;
    const std::int64_t id = call.form.Number("tankId");
    const Value& tank = call.catalogue.Tank(id);
    RequireOnSale(tank, player);
    Require(HasLevelFor(tank, player) || HasFlag(tank, "vip", "isVip"));  // VIP vehicles have no level
    // A vehicle already owned is refused before the payment, so a second click can't pay twice or
    // replace the record, with its module levels, by a new one.
    Require(tank["price"].IsTable() && player.Tank(id).IsNone());

    Pay(call, tank["price"], "TankOffers", id);
    // The change is made inside a nested value, so Touch with the profile's key follows it, as it
    // does for each such change here. Set on the player itself goes without.
    Value(player["Tanks"]).Set(std::to_string(id), Player::NewTank(id));
    player.Touch("Tanks");
    Value(player["DoubleExpTanks"]).Add(id);
    player.Touch("DoubleExpTanks");
    player.Set("CurrentTank", id);  // he bought it to drive it
}

/// {tankId}
void InstallTank(Call& call) {
    call.player->Set("CurrentTank", OwnedTank(*call.player, call.form.Number("tankId"))["tankId"]);
}

// --- Modules

bool AwaitsModule(const Value& tank) {
    // "None" is also what CompleteDelivery writes back once nothing is on its way.
    return tank["awaitedModule"].ToText("None") != "None";
}

/// The catalogue's record of a kind of module, by its name on the wire; none for another name.
Value FindModule(const Catalogue& catalogue, std::string_view type) {
    // The catalogue's own keys may differ from the wire names, so this compares "type" inside each
    // record instead of looking up a key.
    for (const auto& [key, module] : catalogue.File("modules").Members()) {
        if (module["info"]["type"] == Value(type)) return module;
    }
    return {};
}

/// Of a module of that level.
double DeliverySeconds(const Call& call, std::size_t level) {
    // "inventionTime" is in minutes: an entry of 30 gives 1800 seconds. The level is the one
    // before the upgrade, both when BuyModule sets the ready time and when SecondsUntilDelivery
    // checks it, because only CompleteDelivery raises it.
    return call.catalogue.File("modules")["inventionTime"][level].ToDouble() * 60;
}

/// {tankId, module, price}
void BuyModule(Call& call) {
    Player& player = *call.player;
    const std::int64_t tankId = call.form.Number("tankId");
    Value tank = OwnedTank(player, tankId);
    // A vehicle awaits one module at a time. The client may already have ended the delivery by its
    // own clock, so one with 2 seconds left is completed here, while one with 4 left refuses the
    // purchase.
    if (AwaitsModule(tank)) {
        Require(SecondsUntilDelivery(call, tank) <= kClockDrift);
        CompleteDelivery(player, tankId);
    }
    const std::string_view type = call.form["module"];
    const Value module = FindModule(call.catalogue, type);
    // Read only after the delivery above, which may just have raised the level of this same
    // module.
    const auto level = static_cast<std::size_t>(tank["moduleLevels"][type].ToLong());
    // The number of gains is the highest level: with 5 of them, levels 0 to 4 can be upgraded and
    // level 5 is refused. HasAllModules uses the same bound.
    Require(level < module["gains"].Size());

    // In single precision, as the client shows it.
    const float silver =
        module["info"]["prices"][level + 1].ToFloat() * module["info"]["priceRatio"].ToFloat();
    // It is higher than shown when another device has bought the level that this one still shows.
    Pay(call, Price("Silver", static_cast<std::int64_t>(silver)));
    tank.Set("awaitedModule", type);
    tank.Set("moduleReadyTime", std::floor(ClientTime(call) + DeliverySeconds(call, level)));
    player.Touch("Tanks");
    CountQuestAction(player, "BuyModule");
}

std::vector<float> Floats(const Value& list) {
    std::vector<float> numbers;
    for (const Value& number : list.Items())
        numbers.push_back(number.ToFloat());
    return numbers;
}

/// {tankId, price: the gold that the button showed}
void DeliverModule(Call& call) {
    const std::int64_t tankId = call.form.Number("tankId");
    // Must be read before CompleteDelivery, which resets the awaited module and the ready time
    // that this is computed from.
    const double seconds = SecondsUntilDelivery(call, OwnedTank(*call.player, tankId));
    const Value& modules = call.catalogue.File("modules");
    const auto priceAt = [&](double remaining) -> std::int64_t {
        return SharedRules::QuickDeliveryPrice(static_cast<float>(remaining / 60),
                                               Floats(modules["inventionTime"]),
                                               Floats(modules["speedupPrices"]));
    };
    CompleteDelivery(*call.player, tankId);
    std::int64_t price = priceAt(seconds);
    // With 600 seconds left, the prices at 600, 597 and 603 seconds are compared, and the button's
    // price must reach the lowest. It is then charged as sent, even when it is above the server's
    // own. The lower time stops at 0, so that 2 seconds left don't become -1.
    if (!call.form["price"].empty()) {
        // The price changes with the time left, and the client's clock differs a little: what the player saw holds.
        const std::int64_t lowest =
            std::min({price, priceAt(std::max(seconds - kClockDrift, 0.0)), priceAt(seconds + kClockDrift)});
        price = call.form.Number("price");
        Require(price >= lowest);
    }
    call.player->Pay(Price("Gold", price));
}

// --- Camouflages and decals

Value FindKit(const Catalogue& catalogue, const KitKind& kind, std::int64_t id) {
    return FindRecord(catalogue.Rule("TanksData")[kind.catalogueList], id);
}

/// {tankId, camouflageId or decalId, price}
template <const KitKind& kind>
void RentKit(Call& call) {
    const std::int64_t tankId = call.form.Number("tankId"), id = call.form.Number(kind.idField);
    const Value kit = FindKit(call.catalogue, kind, id);
    RequireOnSale(kit, *call.player);
    Require(HasLevelFor(kit, *call.player));
    // A second click must not pay for a second rental.
    const Value running = FindRecord(OwnedTank(*call.player, tankId)[kind.ownedList], id);
    // A rental within the last 3 seconds may be renewed, since the client may already show it as
    // ended. GrantKit then extends that record instead of adding another.
    Require(running.IsNone() || running["deathTime"].ToDouble() - ClientTime(call) <= kClockDrift);

    // Groups count from 1 and the list from 0: a vehicle of group 2 pays the entry at index 1.
    const Value& price = kit["pricesToGroups"][call.catalogue.Tank(tankId)["tankGroup"].ToInt() - 1];
    Require(price.IsTable());
    Pay(call, price, kind.offerList, id);
    GrantKit(call, tankId, kind, id);
    // This compares addresses, which works because the template argument refers to the constant
    // itself. A copy of kCamouflage would count as a decal.
    CountQuestAction(*call.player, &kind == &kCamouflage ? "BuyCamouflage" : "BuyDecal");
}

/// {tankId, camouflageId or decalId}
template <const KitKind& kind>
void InstallKit(Call& call) {
    const std::int64_t id = call.form.Number(kind.idField);
    Value tank = OwnedTank(*call.player, call.form.Number("tankId"));
    Require(FindRecord(tank[kind.ownedList], id).IsTable());
    tank.Set(kind.idField, id);
    call.player->Touch("Tanks");
}

/// Whether any has ended.
bool RemoveEndedRentals(const Call& call, Value tank, const KitKind& kind) {
    Value owned = tank[kind.ownedList];
    const std::size_t before = owned.Size();
    // Runs backwards because removing an item shifts those after it. A kit that the vehicle wears
    // is taken off first: id 0 means that it wears none, which GrantKit relies on.
    for (std::size_t i = before; i-- > 0;) {
        if (owned[i]["deathTime"].ToDouble() > ClientTime(call)) continue;
        if (owned[i]["id"].ToLong() == tank[kind.idField].ToLong()) tank.Set(kind.idField, 0);
        owned.RemoveAt(i);
    }
    return owned.Size() != before;
}

// Settles what has ended since the player was last loaded. It allows no clock drift, unlike
// BuyModule: a module with 1 second left stays awaited here.
void ApplyElapsedTime(Call& call, Player& player) {
    const Value tanks = player["Tanks"];
    for (const auto& [key, tank] : tanks.Members()) {
        if (AwaitsModule(tank) && SecondsUntilDelivery(call, tank) <= 0)
            CompleteDelivery(player, tank["tankId"].ToLong());
        for (const KitKind& kind : {kCamouflage, kDecal}) {
            if (RemoveEndedRentals(call, tank, kind)) player.Touch("Tanks");
        }
    }
}

const RegisterFeature shop({.name = "shop",
                            .requests = {{"/shop/buyTank", Access::Player, BuyTank},
                                         {"/shop/installTank", Access::Player, InstallTank},
                                         {"/shop/buyModule", Access::Player, BuyModule},
                                         {"/shop/deliverModule", Access::Player, DeliverModule},
                                         {"/shop/buyCamouflage", Access::Player, RentKit<kCamouflage>},
                                         {"/shop/installCamouflage", Access::Player, InstallKit<kCamouflage>},
                                         {"/shop/buyDecal", Access::Player, RentKit<kDecal>},
                                         {"/shop/installDecal", Access::Player, InstallKit<kDecal>}},
                            .onPlayerLoaded = ApplyElapsedTime});

}  // namespace

double ClientTime(const Call& call) {
    return call.now - kClientEpoch;
}

void RequireOnSale(const Value& record, const Player& player) {
    // A record with a "comingSoon" other than 0 is refused as well.
    Require(record.IsTable() && !HasFlag(record, "hidden", "isHidden") && record["comingSoon"].ToLong() == 0);
    Require(!HasFlag(record, "vip", "isVip") || player.IsVip());
}

std::int64_t PriceMultiplier(const Call& call) {
    const Value multipliers = call.catalogue.Rule("GameData/PricesMultipliers");
    if (!multipliers["isEnabled"].ToBool()) return 1;
    const std::int64_t experience = (*call.player)["Experience"].ToLong();
    std::int64_t multiplier = 1;
    // The multiplier is taken before the range is tested, so the last group's remains when none
    // matches. With groups 0 to 100 at 1 and 101 to 500 at 3, an experience of 50 gives 1, and
    // both 200 and 900 give 3. Both bounds belong to the range.
    for (const Value& group : multipliers["groups"].Items()) {
        multiplier = group["multiplier"].ToLong();
        if (group["minExperience"].ToLong() <= experience && experience <= group["maxExperience"].ToLong())
            break;
    }
    return multiplier;
}

void Pay(Call& call, const Value& price, std::string_view offerList, std::int64_t id) {
    // The price at a given moment, in seconds since 1970 like the offers, not on the clients'
    // clock.
    const auto valueAt = [&](double time) {
        const Value offer = FindRecord(OffersAt(call.catalogue, time)[offerList], id);
        const bool isReduced = offer["discount"].ToInt() > 0 && offer["endTime"].ToDouble() > time;
        return isReduced ? SharedRules::Discounted(price["value"].ToInt(), offer["discount"].ToInt())
                         : price["value"].ToInt();
    };
    int value = valueAt(call.now);
    // Say a sale from 1000 to 800 ended 2 seconds ago. The price is 1000 now, but the button sent
    // 800, so the price of 3 seconds ago is tried and 800 is charged. A button that showed more
    // than the current price pays only the current one, and so does a request without a price.
    if (!call.form["price"].empty() && call.form.Number("price") < value) {
        value = valueAt(call.now - kClockDrift);
        Require(call.form.Number("price") >= value);
    }
    call.player->Pay(Price(price["currency"].ToText(), value));
}

void GrantKit(Call& call, std::int64_t tankId, const KitKind& kind, std::int64_t kitId,
              std::optional<double> seconds) {
    Value tank = OwnedTank(*call.player, tankId);
    const Value kit = FindKit(call.catalogue, kind, kitId);
    Require(kit.IsTable());
    Value rental = FindRecord(tank[kind.ownedList], kitId);
    if (rental.IsNone()) {
        // A new rental starts out ending now, so that the addition below serves new and running
        // ones alike. With a lifetime of 24 hours, a new one ends in 24 hours, and one with 2
        // hours left ends in 26.
        rental = Value::Table(
            {{"id", kitId}, {"lifetime", kit["lifetime"]}, {"deathTime", std::floor(ClientTime(call))}});
        Value(tank[kind.ownedList]).Add(rental);
    }
    rental.Set("deathTime",
               rental["deathTime"].ToDouble() + seconds.value_or(kit["lifetime"].ToDouble() * 3600));
    // A prize waits in the shop while the vehicle wears another: that one may be paid for.
    if (!seconds || tank[kind.idField].ToLong() == 0) tank.Set(kind.idField, kitId);
    call.player->Touch("Tanks");
}

bool HasAllModules(const Call& call, const Player& player) {
    for (const auto& [id, tank] : player["Tanks"].Members()) {
        if (call.catalogue.Tank(tank["tankId"].ToLong()).IsNone()) continue;  // he can't play it any more
        for (const auto& [name, module] : call.catalogue.File("modules").Members()) {
            const Value type = module["info"]["type"];
            // A module on its way counts as one level: with 5 gains, level 4 and the fifth awaited
            // is complete.
            const std::int64_t awaited = tank["awaitedModule"] == type ? 1 : 0;
            if (tank["moduleLevels"][type.ToText()].ToLong() + awaited <
                static_cast<std::int64_t>(module["gains"].Size()))
                return false;
        }
    }
    return true;
}

// Meaningful only while a module is awaited. BuyModule and ApplyElapsedTime test that first;
// DeliverModule leaves the refusal to CompleteDelivery.
double SecondsUntilDelivery(const Call& call, const Value& tank) {
    const Value level = tank["moduleLevels"][tank["awaitedModule"].ToText()];
    const double ready = tank["moduleReadyTime"].ToDouble(), now = ClientTime(call);
    const double longest = DeliverySeconds(call, static_cast<std::size_t>(level.ToLong()));
    return IsOver(ready, now, longest) ? 0 : ready - now;
}

// Doesn't look at the ready time, so the caller decides whether the module is due: BuyModule and
// ApplyElapsedTime check the time left, and DeliverModule charges gold for it.
void CompleteDelivery(Player& player, std::int64_t tankId) {
    Value tank = OwnedTank(player, tankId);
    Require(AwaitsModule(tank));
    Value levels = tank["moduleLevels"];
    const std::string type(tank["awaitedModule"].ToText());
    levels.Set(type, levels[type].ToLong() + 1);
    tank.Set("awaitedModule", "None");
    tank.Set("moduleReadyTime", 0);
    player.Touch("Tanks");
}
