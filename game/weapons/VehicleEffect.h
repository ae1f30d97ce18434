// An instant or timed modifier of one vehicle parameter, from a consumable or a pick-up.
//
// The vehicle's owner broadcasts its beginning (VehicleController::ApplyEffect) and its end, and every client keeps it for
// that time (FixateEffect, TakeEffectAway). Only the owner changes the parameter; the copies get the value that he publishes.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/base/Value.h"
#include "game/model/records/BonusType.h"

class VehicleController;

/// The HUD icon of an effect whose consumable has none. The names are sprite names.
ENGINE_ENUM(IEIcon, None = 0, bonus_attack = 1, bonus_reload = 2, bonus_speed = 3, bonus_landmine = 4)

class VehicleEffect {
public:
    ENGINE_NESTED_ENUM(ParameterType, None = 0, Armor = 1, MaxArmor = 2, Attack = 3, Speed = 4, RoF = 5,
                       Regeneration = 6, RocketAttack = 7, IRCMRoF = 8, TakenDamageRatio = 9, Shield = 10)
    ENGINE_NESTED_ENUM(ModifierType, Sum = 0, Product = 1, Fixed = 2)
    ENGINE_NESTED_ENUM(PowerParameterType, None = 0, Armor = 1, Count = 2, Damage = 3, RoF = 4, Speed = 5,
                       RocketDamage = 6, IRCMRoF = 7, Magazine = 8, ReloadTime = 9)

    /// An id below 1 is replaced by a new one. Times are seconds of network time.
    VehicleEffect(int id, ParameterType type, ModifierType modType, float modifierValue, float duration,
                  double startTime, BonusType source, IEIcon icon, int consumableId);
    /// From an entry of a consumable's effect list: "parameter", "modifier", "value", "duration".
    VehicleEffect(const engine::Value& entry, BonusType source, int consumableId);

    /// Restarts the ids; at the start of each battle.
    static void Init() { currentId = 0; }
    static int GetNewId() { return ++currentId; }
    /// A copy of the catalogue's first effect on that parameter.
    static std::optional<VehicleEffect> TryGetEffectByType(ParameterType type);
    /// None, and a logged error, for what is no vehicle parameter.
    static ParameterType ConvertToParameterType(PowerParameterType type);

    int Id() const { return id; }
    void SetId(int value) { id = value; }
    ParameterType Type() const { return type; }
    ModifierType ModType() const { return modType; }
    float ModValue() const { return modifierValue; }
    BonusType Source() const { return source; }
    void SetSource(BonusType value) { source = value; }
    int ConsumableId() const { return consumableId; }
    IEIcon Icon() const { return icon; }
    /// The consumable's sprite, else that of Icon().
    std::string IconName() const;

    // --- Time
    /// Whether it lasts and is undone later, rather than being applied once.
    bool MustBeReturned() const { return duration > 0; }
    float Duration() const { return duration; }
    void SetDuration(float seconds);
    double StartTime() const { return startTime; }
    void SetStartTime(double time);
    double EndTime() const { return endTime; }
    void SetEndTime(double time) { endTime = time; }
    /// Seconds left, never below 0.
    float Remain() const;
    /// The one that ends first is less.
    friend bool operator<(const VehicleEffect& a, const VehicleEffect& b) { return a.endTime < b.endTime; }

    // --- On the vehicle's owner, who publishes each new value
    float GetAffectedValue(float value) const;
    /// Changes the vehicle's parameter from what it was at the spawn or, `inverted`, sets it back to that. What was
    /// repaired stays.
    void ApplyToVehicle(VehicleController& vehicle, bool inverted) const;
    /// Sets back whatever effects have changed.
    static void RestoreParameters(VehicleController& vehicle);

    // --- Network
    /// The record of nine values, with a new id and the current network time as its start.
    engine::Value Serialize() const;
    /// An engine::Error for a malformed record.
    static std::shared_ptr<VehicleEffect> Deserialize(const engine::Value& record);

    // --- Texts
    /// "Speed: +25%", in the player's language.
    std::string BonusString() const;
    struct BonusValue {
        std::string_view sign;
        int number = 0;
        std::string_view suffix = "%";
    };
    BonusValue GetValueForBonusString() const;
    static std::string_view GetSignString(float value) { return value < 0 ? "-" : "+"; }
    std::string ToString() const;

private:
    inline static int currentId = 0;

    int id = 0;  // unique among one vehicle's effects; 0 in the catalogue
    ParameterType type = ParameterType::None;
    ModifierType modType = ModifierType::Sum;
    float modifierValue = 0;
    float duration = 0;
    double startTime = 0, endTime = 0;
    BonusType source = BonusType::None;
    IEIcon icon = IEIcon::None;
    int consumableId = 0;
};
