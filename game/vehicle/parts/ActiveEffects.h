#pragma once

#include <memory>

#include "engine/base/OrderedMap.h"
#include "game/weapons/VehicleEffect.h"

/// The timed modifiers of one vehicle. Every client keeps the table, but only the vehicle's owner begins and ends them,
/// changes its parameters and publishes these.
class ActiveEffects {
public:
    using Table = engine::OrderedMap<int, std::shared_ptr<VehicleEffect>>;

    explicit ActiveEffects(VehicleController& vehicle) : vehicle(vehicle) {}

    /// The lasting ones, by their ids.
    const Table& ById() const { return effects; }

    // --- On the owner; each broadcasts what every client then does
    void ApplyEffect(const VehicleEffect& effect) const;
    /// Ends the expired ones.
    void UpdateEffects();
    void CancelAllEffects();
    /// On a bot's new owner, who may not know all that the former one has begun.
    void Reset();

    // --- On every client
    /// Whether the effect is newly kept. One on a parameter that has an effect already only prolongs that.
    bool FixateEffect(const std::shared_ptr<VehicleEffect>& effect);
    void TakeEffectAway(int effectId);

private:
    void EffectItself(const std::shared_ptr<VehicleEffect>& effect, bool inverted);
    void CancelEffectsEndingBy(double time);

    VehicleController& vehicle;
    Table effects;
};
