/*
 * Keeps the table of a vehicle's lasting effects and broadcasts when they begin and end. The
 * owner's calls only send events; the table changes in FixateEffect and TakeEffectAway, which both
 * go through EffectItself. There the table is updated on any client, but the vehicle's parameters
 * only on the owner's.
 */
#include "game/vehicle/parts/ActiveEffects.h"

#include "engine/rooms/RoomClient.h"
#include "game/battle/BattleEvents.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

void ActiveEffects::ApplyEffect(const VehicleEffect& effect) const {
    if (!vehicle.IsMine()) return;
    Dispatcher::Send(EventId::VehicleEffectApply, EffectEvent{vehicle.PlayerId(), effect.Serialize()},
                     Dispatcher::ToAll);
}

void ActiveEffects::UpdateEffects() {
    if (!effects.IsEmpty()) CancelEffectsEndingBy(RoomClient::Current().NetworkTime());
}

void ActiveEffects::CancelAllEffects() {
    // Every end time compares as not later than infinity, even an infinite one.
    CancelEffectsEndingBy(INFINITY);
}

void ActiveEffects::Reset() {
    CancelAllEffects();
    // Comes after the cancelling, and also covers parameters changed by effects that this table
    // does not hold.
    VehicleEffect::RestoreParameters(vehicle);
}

void ActiveEffects::CancelEffectsEndingBy(double time) {
    std::vector<int> effectsToCancel;  // first collected: each event takes its effect out of the table
    for (const auto& [effectId, effect] : effects) {
        if (effect->EndTime() <= time) effectsToCancel.push_back(effectId);
    }
    for (const int effectId : effectsToCancel)
        Dispatcher::Send(EventId::VehicleEffectCancelled, EffectCancelledEvent{vehicle.PlayerId(), effectId},
                         Dispatcher::ToAll);
}

bool ActiveEffects::FixateEffect(const std::shared_ptr<VehicleEffect>& effect) {
    for (const auto& [effectId, kept] : effects) {
        if (kept->Type() != effect->Type()) continue;
        // The kept effect only gets the new end time. Applying the second one as well would change
        // the parameter twice.
        kept->SetEndTime(effect->EndTime());
        return false;
    }
    EffectItself(effect, false);
    // An effect that need not be returned is applied once and never enters the table, so the
    // answer for it is false.
    return effect->MustBeReturned();
}

void ActiveEffects::TakeEffectAway(int effectId) {
    // A copy of the pointer, since the effect leaves the table before it is undone.
    if (const auto* kept = effects.Find(effectId)) EffectItself(std::shared_ptr(*kept), true);
}

void ActiveEffects::EffectItself(const std::shared_ptr<VehicleEffect>& effect, bool inverted) {
    if (inverted) {
        effects.Remove(effect->Id());
    } else if (effect->MustBeReturned()) {
        // Replacing an entry would lose the effect that still has to be undone, so a repeated id
        // is an error.
        if (effects.Has(effect->Id()))
            throw Error(Format("{0} has an effect {1} already", vehicle.Label(), effect->Id()));
        effects.Set(effect->Id(), effect);
    }
    if (vehicle.IsMine()) effect->ApplyToVehicle(vehicle, inverted);
}
