#pragma once

#include <array>
#include <string>
#include <string_view>

#include "engine/base/Enum.h"
#include "engine/base/Value.h"
#include "game/app/Dispatcher.h"

class BattleController;
class VehicleController;

/// The values that a vehicle's owner publishes: a player in his own properties under these keys, a bot in the
/// room's properties under prefix + key + player id ("bthl905").
struct VehicleConstants {
    ENGINE_NESTED_ENUM(VehicleSyncProperty, Deaths = 0, Kills = 1, Score = 2, Health = 3, Attack = 4, RoF = 5,
                       Speed = 6, MaxArmor = 7, DamageRatio = 8, Regeneration = 9, Shield = 10, Settings = 11,
                       RocketAttack = 12, IRCMRof = 13)
    static constexpr std::string_view BOT_PROPERTIES_PREFIX = "bt";
    static constexpr std::array<std::string_view, 14> CommonPropertiesKeys = {
        "dt", "kl", "sc", "hl", "at", "rf", "sp", "mar", "tdr", "rg", "sh", "st", "ra", "ir"};
    static constexpr std::string_view CommonKey(VehicleSyncProperty property) {
        return CommonPropertiesKeys[static_cast<std::size_t>(property)];
    }
};

/// One vehicle's published properties. What arrives is applied by BattleProperties.
class VehicleProperties {
public:
    using SyncProperty = VehicleConstants::VehicleSyncProperty;

    explicit VehicleProperties(VehicleController& vehicle) : vehicle(vehicle) {}

    /// Once the vehicle has its player id and its statistics: makes the keys, and publishes or reads a bot's record.
    void Initialize();

    const std::array<std::string, 14>& Keys() const { return keys; }
    const std::string& Key(SyncProperty property) const { return keys[static_cast<std::size_t>(property)]; }
    /// Does nothing on a copy.
    void Publish(SyncProperty property, const engine::Value& value) const;
    /// Gives the copy of a bot the armour that the room holds for it.
    void TryGetBotParams(BattleController& battle);

private:
    void SetPropertyKeys();
    void SetStartBotProperties();
    void CheckAllBotStats();
    void RoomPropsChanged(EventId, EventInfo*);
    void ForgetPropsChanged() { subscriptions.Clear(); }

    VehicleController& vehicle;
    std::array<std::string, 14> keys;
    Dispatcher::Subscriptions subscriptions;
};
