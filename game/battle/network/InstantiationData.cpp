/*
 * Converts between typed creation records and the flat lists that travel with networked objects.
 * Create fills a record, GetObjectArray writes it as a list, and Parse reads the elements back by
 * position, so the two must change together. A list has no mark of its kind: the reader has to
 * know which type to parse it as. The As methods convert nothing; they only give access to a
 * record that already has the wanted type.
 */
#include "game/battle/network/InstantiationData.h"

#include "engine/base/Object.h"
#include "game/battle/bonuses/BonusInfo.h"
#include "game/vehicle/TankData.h"

using engine::Value;
using engine::Vector3;

namespace {

// None becomes a null pointer, so a record can be absent without an error.
template <class T>
std::shared_ptr<T> ObjectOrNull(const Value& value) {
    return value.IsNone() ? nullptr : value.AsObject<T>();
}

// The reverse of ObjectOrNull. A null is written as None and not left out, which would move the
// elements after it.
template <class T>
Value ObjectOrNone(const std::shared_ptr<T>& object) {
    return object ? Value(object) : Value();
}

// Goes by the type the record was made as, not by its values: a list of four elements parsed as a
// plain consumable is no aimed item afterwards. The reference is to `payload` itself and ends with
// it.
template <class Kind>
const Kind& Downcast(const InstantiationDataBase& payload) {
    if (const auto* wanted = dynamic_cast<const Kind*>(&payload)) return *wanted;
    throw engine::Error("the instantiation payload is of another kind");
}

// `Aimed` must derive from InstantiationDataAimed. The two kinds have the same fields and differ
// in type alone, so one function fills both.
template <class Aimed>
Aimed CreateAimed(int ownerId, int consumableId, int targetId, Vector3 aimPointLocalToTarget) {
    Aimed data;
    data.OwnerId = ownerId;
    data.ConsumableId = consumableId;
    data.TargetId = targetId;
    data.AimPointLocalToTarget = aimPointLocalToTarget;
    return data;
}

}  // namespace

// --- Vehicles

InstantiationDataPlayer InstantiationDataPlayer::Create(std::shared_ptr<TankData> vehicleData,
                                                        int superWeaponId, int vehicleId) {
    InstantiationDataPlayer data;
    data.VehicleData = std::move(vehicleData);
    data.SuperWeaponId = superWeaponId;
    data.VehicleId = vehicleId;
    return data;
}

Value InstantiationDataPlayer::GetObjectArray() const {
    return Value::List({ObjectOrNone(VehicleData), SuperWeaponId, VehicleId});
}

// Fields are set one after another, so an error at a later element leaves the earlier ones
// changed. The static Parse of the base avoids that for its callers, as it fills a fresh record
// and returns it only on success.
void InstantiationDataPlayer::Parse(const Value& rawData) {
    VehicleData = ObjectOrNull<TankData>(rawData[0]);
    SuperWeaponId = rawData[1].As<int>();
    VehicleId = rawData[2].As<int>();
}

const InstantiationDataBot& InstantiationDataPlayer::AsBot() const {
    return Downcast<InstantiationDataBot>(*this);
}

InstantiationDataBot InstantiationDataBot::Create(std::shared_ptr<TankData> vehicleData,
                                                  BotBehaviours botBehaviour, double kickBotAt,
                                                  int superWeaponId, int vehicleId) {
    InstantiationDataBot data;
    data.VehicleData = std::move(vehicleData);
    data.BotBehaviour = botBehaviour;
    data.KickBotAt = kickBotAt;
    data.SuperWeaponId = superWeaponId;
    data.VehicleId = vehicleId;
    return data;
}

// The bot's own two values stand in the middle, so the ids move from positions 1 and 2 to 3 and 4.
// Read as a player's, the list [record, 2, 350.5, 0, 14] would give 2, the behaviour, as the super
// weapon id.
Value InstantiationDataBot::GetObjectArray() const {
    return Value::List(
        {ObjectOrNone(VehicleData), static_cast<int>(BotBehaviour), KickBotAt, SuperWeaponId, VehicleId});
}

// Can't build on the player's Parse, because only the record has the same position in both
// layouts.
void InstantiationDataBot::Parse(const Value& rawData) {
    VehicleData = ObjectOrNull<TankData>(rawData[0]);
    // The cast takes any number. For spawn events, BotSpawnEvent::Parse is where an unknown
    // behaviour is refused.
    BotBehaviour = static_cast<BotBehaviours>(rawData[1].As<int>());
    KickBotAt = rawData[2].As<double>();
    SuperWeaponId = rawData[3].As<int>();
    VehicleId = rawData[4].As<int>();
}

// --- Battle items

InstantiationDataConsumable InstantiationDataConsumable::Create(int ownerId, int consumableId) {
    InstantiationDataConsumable data;
    data.OwnerId = ownerId;
    data.ConsumableId = consumableId;
    return data;
}

// These two elements must stay first and in this order: the aimed layouts begin with them, and
// BattleSpawner reads the owner of any battle item from here.
Value InstantiationDataConsumable::GetObjectArray() const {
    return Value::List({OwnerId, ConsumableId});
}

void InstantiationDataConsumable::Parse(const Value& rawData) {
    OwnerId = rawData[0].As<int>();
    ConsumableId = rawData[1].As<int>();
}

// Also an error for a super weapon, although its fields are the same.
const InstantiationDataConsumableWeapon& InstantiationDataConsumable::AsConsumableWeapon() const {
    return Downcast<InstantiationDataConsumableWeapon>(*this);
}

const InstantiationDataSuperWeapon& InstantiationDataConsumable::AsSuperWeapon() const {
    return Downcast<InstantiationDataSuperWeapon>(*this);
}

// Repeats the two elements of the base in its order, since the Parse below leaves them to the
// base.
Value InstantiationDataAimed::GetObjectArray() const {
    return Value::List({OwnerId, ConsumableId, TargetId, AimPointLocalToTarget});
}

// The base reads positions 0 and 1, and this goes on at 2: [7, 3, 12, point] is owner 7,
// consumable 3, target 12 and the point.
void InstantiationDataAimed::Parse(const Value& rawData) {
    InstantiationDataConsumable::Parse(rawData);
    TargetId = rawData[2].As<int>();
    AimPointLocalToTarget = rawData[3].As<Vector3>();
}

InstantiationDataConsumableWeapon InstantiationDataConsumableWeapon::Create(int ownerId, int consumableId,
                                                                            int targetId,
                                                                            Vector3 aimPointLocalToTarget) {
    return CreateAimed<InstantiationDataConsumableWeapon>(ownerId, consumableId, targetId,
                                                          aimPointLocalToTarget);
}

InstantiationDataSuperWeapon InstantiationDataSuperWeapon::Create(int ownerId, int consumableId, int targetId,
                                                                  Vector3 aimPointLocalToTarget) {
    return CreateAimed<InstantiationDataSuperWeapon>(ownerId, consumableId, targetId, aimPointLocalToTarget);
}

// --- Pick-ups

InstantiationDataBonus InstantiationDataBonus::Create(std::shared_ptr<::BonusInfo> bonusInfo) {
    InstantiationDataBonus data;
    data.BonusInfo = std::move(bonusInfo);
    return data;
}

// A list even for its single element, as Parse reads it by index.
Value InstantiationDataBonus::GetObjectArray() const {
    return Value::List({ObjectOrNone(BonusInfo)});
}

void InstantiationDataBonus::Parse(const Value& rawData) {
    // The leading :: names the type, because inside the class plain BonusInfo is the member.
    BonusInfo = ObjectOrNull<::BonusInfo>(rawData[0]);
}
