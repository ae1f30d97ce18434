#pragma once

#include "engine/base/Enum.h"
#include "game/weapons/VehicleEffect.h"

/// Whose vehicle parameter a battle item's power is computed from.
ENGINE_ENUM(DamageCalcContext, None = 0, Owner = 1, Target = 2)

/// The defaults are those of a consumable without a battle item. Metres and seconds.
struct ConsumableItemParameters {
    float range = 0, radius = 0, activationRadius = 0, activationTime = 0;
    float interceptionProbability = -1, flightDistance = -1, flightSpeed = -1, captureTime = 0;
    DamageCalcContext powerContext = DamageCalcContext::None;
    VehicleEffect::ParameterType powerParameter = VehicleEffect::ParameterType::None;
    VehicleEffect::ModifierType powerModifier = VehicleEffect::ModifierType::Sum;
    float powerValue = 0;
};

/// The settings of the battle item that a consumable spawns. Immutable.
class ConsumableItemModel {
public:
    explicit ConsumableItemModel(const ConsumableItemParameters& parameters = {}) : p(parameters) {}

    /// Of the blast.
    float Radius() const { return p.radius; }
    /// Of the trigger, which is armed after ActivationTime.
    float ActivationRadius() const { return p.activationRadius; }
    float ActivationTime() const { return p.activationTime; }

    // --- The power formula, see BattleItem::CalcPower
    DamageCalcContext PowerContext() const { return p.powerContext; }
    VehicleEffect::ParameterType PowerParameter() const { return p.powerParameter; }
    VehicleEffect::ModifierType PowerModifier() const { return p.powerModifier; }
    float PowerValue() const { return p.powerValue; }

    // --- Sent by the server; no item reads them
    float Range() const { return p.range; }
    float InterceptionProbability() const { return p.interceptionProbability; }
    float FlightDistance() const { return p.flightDistance; }
    float FlightSpeed() const { return p.flightSpeed; }
    float CaptureTime() const { return p.captureTime; }

private:
    ConsumableItemParameters p;
};
