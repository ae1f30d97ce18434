/*
 * Writes a vehicle's values to the room or player properties and reads a bot's record back.
 * Initialize makes the keys first, because every later access goes through them, and for a
 * player's vehicle it ends there. For a bot, the owner publishes a fresh record, while a copy
 * reads score, deaths and kills into its statistics.
 */
#include "game/vehicle/parts/VehicleProperties.h"

#include "engine/rooms/RoomClient.h"
#include "game/battle/BattleController.h"
#include "game/battle/score/PlayerStat.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

namespace {

// Without a room the reference goes to a static empty value, so it never dangles.
const Value& RoomProperty(std::string_view key) {
    static const Value none = {};
    const Room* room = RoomClient::Current().CurrentRoom();
    return room ? room->properties[key] : none;
}

}  // namespace

void VehicleProperties::SetPropertyKeys() {
    for (std::size_t i = 0; i < keys.size(); ++i) {
        const std::string_view key = VehicleConstants::CommonPropertiesKeys[i];
        // All bots share the room's one table, so the id keeps them apart: the score of bot 12 is
        // at "btsc12", a player's own at "sc".
        keys[i] = vehicle.IsBot()
                      ? Format("{0}{1}{2}", VehicleConstants::BOT_PROPERTIES_PREFIX, key, vehicle.PlayerId())
                      : std::string(key);
    }
}

void VehicleProperties::Initialize() {
    SetPropertyKeys();
    if (!vehicle.IsBot()) return;
    subscriptions.Add(EventId::RealtimeRoomCustomPropertiesChanged,
                      {this, &VehicleProperties::RoomPropsChanged});
    if (vehicle.IsMine())
        SetStartBotProperties();
    else
        CheckAllBotStats();
}

void VehicleProperties::Publish(SyncProperty property, const Value& value) const {
    RoomClient& client = RoomClient::Current();
    // Outside a room the value is dropped, not queued for later.
    if (!vehicle.IsMine() || !client.IsInRoom()) return;
    const Value change = Value::Table({{Key(property), value}});
    if (vehicle.IsBot())
        client.SetRoomProperties(change);
    else
        client.SetPlayerProperties(change);
}

void VehicleProperties::SetStartBotProperties() {
    RoomClient::Current().SetRoomProperties(Value::Table({{Key(SyncProperty::Health), vehicle.MaxArmor()},
                                                          {Key(SyncProperty::Score), 0},
                                                          {Key(SyncProperty::Kills), 0},
                                                          {Key(SyncProperty::Deaths), 0}}));
}

void VehicleProperties::CheckAllBotStats() {
    vehicle.Statistics()->score = RoomProperty(Key(SyncProperty::Score)).ToInt();
    vehicle.Statistics()->deaths = RoomProperty(Key(SyncProperty::Deaths)).ToInt();
    vehicle.Statistics()->kills = RoomProperty(Key(SyncProperty::Kills)).ToInt();
}

// Reads the record again at a change, then ends the subscription. That goes through CallLater, so
// the list isn't cleared while its own handler is still running.
void VehicleProperties::RoomPropsChanged(EventId, EventInfo*) {
    CheckAllBotStats();
    vehicle.CallLater({this, &VehicleProperties::ForgetPropsChanged}, 0);
}

void VehicleProperties::TryGetBotParams(BattleController& battle) {
    const int health = RoomProperty(Key(SyncProperty::Health)).ToInt();
    // 0 means that there is no armour to hand on, so the copy keeps what it has.
    if (health == 0) return;
    // The room has it under the bot's key, but the battle gets it under the common one, with the
    // player id beside it to say whose it is.
    const std::string key(VehicleConstants::CommonKey(SyncProperty::Health));
    battle.OnPlayerPropertiesChanged(vehicle.PlayerId(), Value::Table({{key, health}}));
}
