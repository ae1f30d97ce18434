/*
 * Writes and reads the room events that announce bots, pick-ups and battle items. Raise packs the
 * fields into a table and sends it to all receivers, Parse unpacks the same table at the other
 * end, and Withdraw removes a kept announcement by its view id. The layouts are agreed only
 * between each Raise and its Parse, so both have to change together. Parse throws on malformed
 * content and leaves it to the caller to drop the event.
 */
#include "game/battle/network/SpawnEvents.h"

#include "engine/base/Format.h"
#include "engine/rooms/RoomClient.h"
#include "game/battle/BattleController.h"
#include "game/battle/bonuses/BonusInfo.h"
#include "game/vehicle/TankData.h"

using namespace engine;
using BattleEvent = BattleController::BattleEvent;

namespace {

// Each id stands at the top of its table and not inside "data", so Withdraw can match an event by
// this one entry. Raise, Withdraw and Parse must use the same key.
constexpr const char* kBotId = "botRealtimeId";
constexpr const char* kBonusId = "bonusRealtimeId";
constexpr const char* kItemId = "realtimeId";

void Send(BattleEvent code, const Value& content, EventCache cache) {
    RoomClient::Current().RaiseEvent(static_cast<int>(code), content,
                                     {.receivers = Receivers::All, .cache = cache});
}

// The content is a pattern here, not an announcement: the table with nothing but the view id
// selects the kept event that has the same entry.
void RemoveFromCache(BattleEvent code, const char* idKey, int viewId) {
    Send(code, Value::Table({{idKey, viewId}}), EventCache::RemoveMatching);
}

}  // namespace

// The list has no names, so its order is the contract with Parse: the template is 0, the removal
// time 3 and the rotation 6.
void BotSpawnEvent::Raise() const {
    const Value data = Value::List(
        {templateName, vehicleData, static_cast<int>(behaviour), kickBotAt, vehicleId, position, rotation});
    Send(BattleEvent::BotSpawn, Value::Table({{kBotId, viewId}, {"data", data}}), EventCache::Keep);
}

void BotSpawnEvent::Withdraw(int viewId) {
    RemoveFromCache(BattleEvent::BotSpawn, kBotId, viewId);
}

BotSpawnEvent BotSpawnEvent::Parse(const Value& content) {
    const Value& data = content["data"];
    // The template name is copied into a string, since the view that As returns refers to the
    // content.
    BotSpawnEvent event{.viewId = content[kBotId].As<int>(),
                        .templateName = std::string(data[0].As<std::string_view>()),
                        .vehicleData = data[1].AsObject<TankData>(),
                        .behaviour = static_cast<BotBehaviours>(data[2].As<int>()),
                        .kickBotAt = data[3].As<double>(),
                        .vehicleId = data[4].As<int>(),
                        .position = data[5].As<Vector3>(),
                        .rotation = data[6].As<Quaternion>()};
    // The cast above accepts any number, so a behaviour without a name is refused here, before a
    // bot is made with it.
    if (NameOf(event.behaviour).empty()) throw Error("the bot's behaviour is unknown");
    return event;
}

// Positions 0 to 3 are what Parse reads; the view id stays outside the list for Withdraw.
void BonusSpawnEvent::Raise() const {
    const Value data = Value::List({templateName, position, isMapBonus, info});
    Send(BattleEvent::BonusSpawn, Value::Table({{kBonusId, viewId}, {"data", data}}), EventCache::Keep);
}

void BonusSpawnEvent::Withdraw(int viewId) {
    RemoveFromCache(BattleEvent::BonusSpawn, kBonusId, viewId);
}

BonusSpawnEvent BonusSpawnEvent::Parse(const Value& content) {
    const Value& data = content["data"];
    return {.viewId = content[kBonusId].As<int>(),
            .templateName = std::string(data[0].As<std::string_view>()),
            .position = data[1].As<Vector3>(),
            .isMapBonus = data[2].As<bool>(),
            .info = data[3].AsObject<BonusInfo>()};
}

// Named entries instead of a list, because "data" is taken by the item's own payload. An item sent
// with `isCached` false isn't kept, so there is nothing to withdraw later.
void BattleItemSpawnEvent::Raise(bool isCached) const {
    const Value content = Value::Table({{"prefabName", templateName},
                                        {"position", position},
                                        {"rotation", rotation},
                                        {kItemId, viewId},
                                        {"data", data}});
    Send(BattleEvent::BattleItemSpawn, content, isCached ? EventCache::Keep : EventCache::None);
}

void BattleItemSpawnEvent::Withdraw(int viewId) {
    RemoveFromCache(BattleEvent::BattleItemSpawn, kItemId, viewId);
}

BattleItemSpawnEvent BattleItemSpawnEvent::Parse(const Value& content) {
    // Only the shape is checked here. The elements depend on the kind of item and are read by
    // whoever parses the payload.
    if (!content["data"].IsList()) throw Error("the item has no payload");
    return {.viewId = content[kItemId].As<int>(),
            .templateName = std::string(content["prefabName"].As<std::string_view>()),
            .position = content["position"].As<Vector3>(),
            .rotation = content["rotation"].As<Quaternion>(),
            .data = content["data"]};
}

bool IsRecordOfItsPlayer(const TankData& record) {
    const RoomClient& client = RoomClient::Current();
    // Null outside a room or for an id that no player in it has, and the answer is then false.
    const RoomPlayerRef player = client.IsInRoom() ? client.CurrentRoom()->Player(record.playerId) : nullptr;
    // The local player passes without a comparison. For others the profile id, as text, must equal
    // the user id that the room knows: 4711 matches "4711".
    return player && (player->isLocal || player->userId == std::to_string(record.profileId));
}
