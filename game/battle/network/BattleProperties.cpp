/*
 * Turns changed player and room properties into state of the registered vehicles, their statistics
 * and the team scores. The two callbacks find the vehicle and look up current values,
 * ApplyPublishedProperties replays the known set of keys for one vehicle, and ApplyOnceRegistered
 * polls until its vehicle exists. All of them end in ApplyProperty, which maps a key to a
 * SyncProperty and calls the matching setter. An Error raised by a value is caught there, so it
 * costs that one property and not the rest of the table.
 */
#include "game/battle/network/BattleProperties.h"

#include <algorithm>
#include <charconv>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/rooms/RoomClient.h"
#include "game/app/Events.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;
using Constants = VehicleConstants;
using SyncProperty = VehicleController::SyncProperty;

namespace {

// `property` is a view into the parsed key, so a BotKey must not outlive that string.
struct BotKey {
    std::string_view property;
    int playerId = 0;
};

/// "bthl905" is the property "hl" of bot 905.
std::optional<BotKey> ParseBotKey(std::string_view key) {
    // The key must start with the prefix, which OnRoomPropertiesChanged checks first; removing
    // more characters than there are would be undefined.
    key.remove_prefix(Constants::BOT_PROPERTIES_PREFIX.size());
    // The property ends at the first digit: "hl905" splits into "hl" and "905". Without a digit it
    // takes the whole rest, and from_chars then fails on an empty range.
    BotKey parsed{.property = key.substr(0, key.find_first_of("0123456789"))};
    const char* last = key.data() + key.size();
    const auto [end, error] = std::from_chars(key.data() + parsed.property.size(), last, parsed.playerId);
    // Digits must reach the end of the key, so "hl905x" is refused, as is a number too large for
    // an int.
    return error == std::errc() && end == last ? std::optional(parsed) : std::nullopt;
}

/// "Ann, True": the name, which may have commas itself, and whether the flag is hidden.
void ApplySettings(VehicleController& vehicle, std::string_view settings) {
    // The last comma separates the two, so "A, B, False" gives the name "A, B". Without a comma
    // rfind returns npos, which min turns into the full length: all of it is the name, and the
    // flag is shown.
    const std::size_t end = std::min(settings.rfind(','), settings.size());
    const std::string_view name = settings.substr(0, end);
    // Thrown before the first write, so a refused name leaves the old name and the old flag
    // setting in place.
    if (!TankData::IsNameAllowed(name)) throw Error("the game server allows no such name");
    if (name.empty()) return;
    vehicle.data.playerName = vehicle.Statistics()->playerName = name;
    vehicle.data.hideMyFlag = settings.substr(end).ends_with("True");
    Dispatcher::Send(EventId::FlagSettingsChanged, PlayerEvent{vehicle.PlayerId()});
}

/// Bounded, so that sums of what other clients claim can't overflow.
int AsCount(const Value& value) {
    // -5 becomes 0 and 25,000,000 becomes 10,000,000. An int holds the sum of 214 such maxima.
    constexpr int kMaxCount = 10'000'000;
    return std::clamp(value.As<int>(), 0, kMaxCount);
}

}  // namespace

// Both callbacks take the values from the tables, not from `changes`: the echo of an own write can be older than what
// this client has written since, and would turn its armour or its kills back. Neither waits for a vehicle that isn't
// registered yet: ApplyPublishedProperties catches it up, however late it comes.

void BattleProperties::OnPlayerPropertiesChanged(const RoomPlayerRef& player, const Value& changes) {
    VehicleController* vehicle = registry.TryGetVehicle(player->number);
    if (!vehicle) return;
    for (const auto& [key, changed] : changes.Members())
        ApplyProperty(*vehicle, key, player->properties[std::string_view(key)]);
}

void BattleProperties::OnRoomPropertiesChanged(const Value& changes) {
    // Must be called while in a room, since the current room is dereferenced unchecked.
    const Value& properties = RoomClient::Current().CurrentRoom()->properties;
    bool hasBotValues = false;
    for (const auto& [key, changed] : changes.Members()) {
        if (changed.IsNone()) continue;
        // Unlike the vehicle values, this one is read from `changes` itself.
        if (key == Vequor::Constants::RealtimePropertyKey::LAST_MASTER_ID)
            connection.SetLastMasterId(changed.ToInt(-1));
        // The leaver's id follows this prefix, hence no test for equality. The value isn't passed
        // on; the counter is only told to update.
        if (key.starts_with(Vequor::Constants::RealtimePropertyKey::LEAVER_SCORE))
            scoreCounter.UpdateTeamScores();
        if (!key.starts_with(Constants::BOT_PROPERTIES_PREFIX)) continue;

        const std::optional<BotKey> botKey = ParseBotKey(key);
        if (!botKey) {
            LogWarning("Incorrect bot playedId");  // another player's fault
            continue;
        }
        // Set even if the bot isn't registered here, so the event below goes out for it too.
        hasBotValues = true;
        VehicleController* bot = registry.TryGetVehicle(botKey->playerId);
        // Room properties speak for bots only. A key that carries a player's id is ignored, as
        // players publish in their own properties.
        if (bot && bot->IsBot()) ApplyProperty(*bot, botKey->property, properties[std::string_view(key)]);
    }
    // Sent once for the whole batch, after its last value has been applied.
    if (hasBotValues) Dispatcher::Send(EventId::RealtimeRoomCustomPropertiesChanged, EventInfo_SimpleEvent());
}

// Looks at 0, 0.5 and so on up to 4.5 s, ten times in all. The table is taken by value because the
// routine outlives the caller's expression, and the vehicle is looked up anew after each wait
// instead of being held across it.
Routine BattleProperties::ApplyOnceRegistered(int playerId, Value properties) {
    for (int attempt = 0; attempt < TRY_TO_UPDATE_PROPERTIES_LIMIT; ++attempt) {
        if (VehicleController* vehicle = registry.TryGetVehicle(playerId)) {
            // Keys must be the common ones here, such as "hl"; ApplyProperty ignores a bot's full
            // key such as "bthl905".
            for (const auto& [key, value] : properties.Members())
                ApplyProperty(*vehicle, key, value);
            co_return;
        }
        co_await Seconds(TRY_TO_UPDATE_PROPERTIES_DELAY);
    }
}

void BattleProperties::ApplyPublishedProperties(int playerId) {
    VehicleController* vehicle = registry.TryGetVehicle(playerId);
    const Room* room = RoomClient::Current().CurrentRoom();
    if (!vehicle || !room) return;
    const RoomPlayerRef player = room->Player(playerId);
    // An id without a room player is taken for a bot's, whose values are in the room's table.
    const Value& properties = player ? player->properties : room->properties;
    // Both key lists run in parallel: the value that bot 905 has under "bthl905" is applied as
    // "hl". Values that are None are skipped by ApplyProperty.
    for (std::size_t i = 0; i < Constants::CommonPropertiesKeys.size(); ++i)
        ApplyProperty(*vehicle, Constants::CommonPropertiesKeys[i],
                      properties[std::string_view(vehicle->PropertiesKeys()[i])]);
}

void BattleProperties::ApplyProperty(VehicleController& vehicle, std::string_view key,
                                     const Value& value) try {
    const auto known = std::ranges::find(Constants::CommonPropertiesKeys, key);
    if (known == Constants::CommonPropertiesKeys.end() || value.IsNone()) return;
    PlayerStat& record = *vehicle.Statistics();
    // The key's position becomes the enum value, so CommonPropertiesKeys and SyncProperty must
    // keep the same order. An entry added to just one of them would shift the meaning of those
    // after it.
    switch (static_cast<SyncProperty>(known - Constants::CommonPropertiesKeys.begin())) {
        case SyncProperty::Deaths:
            record.deaths = AsCount(value);
            return battle.RefreshStatTable();
        case SyncProperty::Kills:
            record.kills = AsCount(value);
            return battle.RefreshStatTable();
        case SyncProperty::Score:
            record.score = AsCount(value);
            scoreCounter.UpdateTeamScores();
            return battle.RefreshStatTable();
        case SyncProperty::Settings:
            ApplySettings(vehicle, value.As<std::string_view>());
            return battle.RefreshStatTable();
        case SyncProperty::Health:
            vehicle.SetArmor(value.As<int>());
            // The armour is read back, so listeners get what SetArmor has stored and not what was
            // published.
            return Dispatcher::Send(EventId::VehicleHealthChanged,
                                    ArmorEvent{vehicle.PlayerId(), vehicle.Armor()});
        case SyncProperty::MaxArmor:
            return vehicle.SetMaxArmor(AsCount(value));
        case SyncProperty::Attack:
            return vehicle.SetAttack(value.As<int>());
        case SyncProperty::RocketAttack:
            return vehicle.SetRocketAttack(value.As<int>());
        case SyncProperty::RoF:
            return vehicle.SetROF(value.As<float>());
        case SyncProperty::IRCMRof:
            return vehicle.SetIRCMROF(value.As<float>());
        case SyncProperty::Speed:
            return vehicle.SetMaxSpeedPure(value.As<float>());
        case SyncProperty::DamageRatio:
            return vehicle.SetTakenDamageRatio(value.As<float>());
        case SyncProperty::Shield:
            return vehicle.SetShield(value.As<int>());
        case SyncProperty::Regeneration:
            // Only the client that owns the vehicle takes this value; the others ignore it.
            if (vehicle.IsMine()) vehicle.SetRegeneration(value.As<int>());
            return;
    }
} catch (const Error& error) {
    LogWarning("The property \"{0}\" of player {1} is dropped: {2}", key, vehicle.PlayerId(), error.what());
}
