#pragma once

#include <memory>

#include "engine/base/OrderedMap.h"
#include "game/weapons/VehicleEffect.h"

/// The timed modifiers of one vehicle. Its owner decides when they begin and end; every client keeps the table.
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

    // --- On every client
    /// Whether the effect is newly kept. One on a parameter that has an effect already only prolongs that.
    bool FixateEffect(const std::shared_ptr<VehicleEffect>& effect);
    void TakeEffectAway(int effectId);
    /// Forgets them without undoing them.
    void Clear() { effects.Clear(); }

private:
    void EffectItself(const std::shared_ptr<VehicleEffect>& effect, bool inverted);
    void CancelEffectsEndingBy(double time);

    VehicleController& vehicle;
    Table effects;
};
