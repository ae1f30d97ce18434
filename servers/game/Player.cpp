/*
 * Loads a player's document, brings it up to the present, and writes it back as a whole if
 * something was marked as changed. The constructor does the first two, so the other methods work
 * on current values. Set gives the changed key the request's revision, by which ChangesSince picks
 * what a client lacks. Direct writes to the data skip that mark: they don't cause a save or get
 * sent by themselves, but are stored when something else marks the player as changed.
 */
#include "servers/game/Player.h"

#include <algorithm>
#include <limits>

#include "engine/base/Json.h"
#include "engine/base/Object.h"
#include "game/model/SharedRules.h"
#include "servers/game/Nick.h"
#include "servers/game/Requests.h"

using engine::Value;

namespace {

constexpr std::size_t kMaxSavedBytes = 8 * 1024;  // of each value that the client saves

// The currency is also the key of the balance in the document, so an unknown one must not get
// through: it would touch some other member.
std::string_view CurrencyOf(const Value& price) {
    const std::string_view currency = price["currency"].ToText();
    if (currency != "Gold" && currency != "Silver") throw engine::Error("a price has no known currency");
    return currency;
}
// Keeps a balance within 0..2147483647; a larger sum stops at the top.
std::int64_t Clamp(std::int64_t amount) {
    return std::clamp<std::int64_t>(amount, 0, std::numeric_limits<std::int32_t>::max());
}

}  // namespace

// The row is inserted before the player has a name, because the default name contains the id that
// the insertion gives.
std::int64_t Player::Create(const Call& call) {
    // Tables are shared, so without the copy these changes would end up in the catalogue's
    // template.
    Value data = call.catalogue.NewPlayer().Copy();
    Value tanks = Value::Table();
    // The template lists bare ids; a player has a table of records by id, so 12 becomes "12":
    // {"tankId": 12, ...}.
    for (const Value& tank : data["Tanks"].Items())
        tanks.Set(std::to_string(tank.ToLong()), NewTank(tank.ToLong()));
    data.Set("Tanks", tanks);
    data.Set("LastVisit", call.now - kClientEpoch);
    call.database.Run("INSERT INTO players (data) VALUES (?)", {engine::WriteJson(data)});
    Player player(call, call.database.LastId());
    // Somebody may already call himself "Recruit 57".
    for (std::int64_t number = player.id;; ++number) {
        const std::string name =
            std::string(data["NickName"].ToText("Player")) + " " + std::to_string(number);
        if (player.Rename({name, name})) break;
    }
    player.Save();
    return player.id;
}

Player::Player(const Call& call, std::int64_t id) : call(call), id(id) {
    const Value row = call.database.First("SELECT data, state, revisions FROM players WHERE id = ?", {id});
    Require(!row.IsNone());
    data = engine::ParseJson(row["data"].ToText(), "the document of player " + std::to_string(id));
    state = engine::ParseJson(row["state"].ToText());
    revisions = engine::ParseJson(row["revisions"].ToText());
    for (const auto& [key, value] : call.catalogue.NewPlayer().Members()) {
        if (!data.Has(key)) data.Set(key, value.Copy());  // of a feature that is newer than this player
    }
    // Comes after the loop above, which may have added the members it reads, and before Refresh,
    // which lists the owned vehicles.
    if (call.catalogue.Tank(data["CurrentTank"].ToLong()).IsNone()) InstallKnownTank();
    Refresh();
}

/// The catalogue no longer has the installed vehicle. He keeps it, but can't play it.
void Player::InstallKnownTank() {
    const auto isKnown = [this](const Value::Member& tank) {
        return !call.catalogue.Tank(tank.second["tankId"].ToLong()).IsNone();
    };
    const auto owned = data["Tanks"].Members();
    const auto known = std::ranges::find_if(owned, isKnown);
    if (known != owned.end()) {
        Set("CurrentTank", known->second["tankId"]);
        return;
    }
    const std::int64_t first = call.catalogue.NewPlayer()["CurrentTank"].ToLong();
    // The temporary is another handle to the same shared table, so the vehicle lands in the
    // document; Touch then marks it.
    Value(data["Tanks"]).Set(std::to_string(first), NewTank(first));
    Touch("Tanks");
    Set("CurrentTank", first);
}

/// Applies what time alone changes. Refuelling is neither sent nor stored by itself: it follows from "LastVisit".
void Player::Refresh() {
    // Never negative, so a clock that was put back doesn't drain fuel.
    const double visit = call.now - kClientEpoch, away = std::max(visit - data["LastVisit"].ToDouble(), 0.0);
    const bool hasMore = IsVip() || Tank(SharedRules::EXTRA_FUEL_VEHICLE_ID).IsTable();
    const std::int64_t maxFuel =
        call.catalogue.NewPlayer()["MaxFuel"].ToLong() + (hasMore ? SharedRules::EXTRA_FUEL_CAN_AMOUNT : 0);
    if (maxFuel != data["MaxFuel"].ToLong()) Set("MaxFuel", maxFuel);
    // Seconds for one unit: at 600, an absence of 1500 adds 2.5. The fraction is kept, so frequent
    // visits lose nothing. Zero turns refuelling off.
    const double refuelling = call.catalogue.Rule("HangarController/refuellingTime").ToDouble();
    const double refilled = refuelling > 0 ? away / refuelling : 0;
    // Fuel and "LastVisit" must move together, or the same absence would count twice or not at
    // all. The limit also cuts the fuel when the maximum has just dropped.
    data.Set("Fuel", std::min(data["Fuel"].ToDouble() + refilled, static_cast<double>(maxFuel)));
    data.Set("LastVisit", visit);

    // Days missed in between are not made up for: after three days away this happens once. Unlike
    // "LastVisit", this time counts from 1970.
    if (IsOver(data["NextDayServerTime"].ToDouble(), call.now, kLongestDay)) {
        Value all = Value::List();
        for (const auto& [key, tank] : data["Tanks"].Members())
            all.Add(tank["tankId"]);
        Set("DoubleExpTanks", all);
        Set("IsFuelForInviteAvailable", true);
        Set("NextDayServerTime", kDay.EndAfter(call.now));
    }
}

void Player::Stamp(std::string_view key) {
    revisions.Set(key, call.revision);
    isDirty = true;
}

// Doesn't compare with the old value, so setting an equal one is stored and sent too.
void Player::Set(std::string_view key, Value value) {
    data.Set(key, std::move(value));
    Stamp(key);
}

// Has no stamp, because this document is not among the changes for the client.
void Player::SetState(std::string_view key, Value value) {
    state.Set(key, std::move(value));
    isDirty = true;
}

// His own row is left out of the search, so he can change just the case of his name. The key is
// written at once, the shown name with the next Save.
bool Player::Rename(const Nick& nick) {
    if (!call.database.First("SELECT id FROM players WHERE nick = ? AND id <> ?", {nick.key, id}).IsNone())
        return false;
    call.database.Run("UPDATE players SET nick = ? WHERE id = ?", {nick.key, id});
    Set("NickName", nick.shown);
    return true;
}

// The flag is cleared first, so a second call in the same request writes again only if something
// has changed in between.
void Player::Save() {
    if (!std::exchange(isDirty, false)) return;
    call.database.Run("UPDATE players SET data = ?, state = ?, revisions = ? WHERE id = ?",
                      {engine::WriteJson(data), engine::WriteJson(state), engine::WriteJson(revisions), id});
}

// A negative price counts as 0, so paying can't add money. With 5 left, a price of 5 is fine and 6
// throws before the balance is touched.
void Player::Pay(const Value& price) {
    const std::string_view wallet = CurrencyOf(price);
    const std::int64_t left = data[wallet].ToLong() - std::max<std::int64_t>(price["value"].ToLong(), 0);
    if (left < 0) throw Refusal{Http::Error::ShopNotEnoughMoney};
    Set(wallet, left);
}
void Player::Earn(const Value& price) {
    const std::string_view wallet = CurrencyOf(price);
    Set(wallet, Clamp(data[wallet].ToLong() + std::max<std::int64_t>(price["value"].ToLong(), 0)));
}
void Player::EarnExperience(std::int64_t amount) {
    if (amount > 0) Set("Experience", Clamp(data["Experience"].ToLong() + amount));
}
// At least 1, whatever the shared rule gives.
int Player::Level() const {
    return std::max(SharedRules::LevelForExperience(data["Experience"].ToLong()), 1);
}
// A negative amount uses fuel up. With 4.5 of 6, adding 3 gives 6.
void Player::AddFuel(double amount) {
    Set("Fuel", std::clamp(data["Fuel"].ToDouble() + amount, 0.0, data["MaxFuel"].ToDouble()));
    Touch("LastVisit");  // fuel counts from then
}
// The expiry counts from 1970, not from 1971, and its last moment is no longer included.
bool Player::IsVip() const {
    return data["VipExpiration"].ToDouble() > call.now;
}

Value Player::NewTank(std::int64_t tank) {
    return Value::Table(
        {{"tankId", tank},
         {"awaitedModule", "None"},
         {"moduleReadyTime", 0},
         {"camouflageId", 0},
         {"decalId", 0},
         {"battlesCount", 0},
         {"ownedCamouflages", Value::List()},
         {"ownedDecals", Value::List()},
         {"moduleLevels",
          Value::Table({{"Cannon", 0}, {"Reloader", 0}, {"Armor", 0}, {"Engine", 0}, {"Tracks", 0}})}});
}

// Takes just the keys that some feature lists as saved by the client and ignores the rest. They
// get no stamp; the state set at the end marks the player for saving and records who saved and
// when.
void Player::ApplySave(const Value& saved, std::string_view session) {
    for (const Feature& feature : Features()) {
        for (const std::string_view key : feature.savedByClient) {
            if (!saved.Has(key)) continue;
            Require(engine::WriteJson(saved[key]).size() <= kMaxSavedBytes);
            data.Set(key, saved[key]);
        }
    }
    SetState("saver", session);
    SetState("savedAt", call.revision);
}
// If session A saved at revision 12, this is true for B when asked about 10, but false for B about
// 12 and for A about either.
bool Player::HasOtherSaveSince(std::int64_t revision, std::string_view session) const {
    return state["savedAt"].ToLong() > revision && session != Saver();
}

// The timestamp is in whole seconds from 1971, like "LastVisit".
Value Player::Profile() const {
    const auto timestamp = static_cast<std::int64_t>(call.now - kClientEpoch);
    return Value::Table({{"playerId", id}, {"timestamp", timestamp}, {"data", data}});
}

// With "Gold" stamped 7 and "Fuel" 9, revision 7 yields just "Fuel". A key without a stamp is not
// found here.
Value Player::ChangesSince(std::int64_t revision) const {
    Value changed = Value::Table();
    for (const auto& [key, changedAt] : revisions.Members()) {
        if (changedAt.ToLong() > revision && data.Has(key)) changed.Set(key, data[key]);
    }
    return changed;
}
