/*
 * Passes events about pick-ups and effects on to the vehicles they name, found through the
 * registry. Requests end in ApplyEffect on the client that owns the vehicle. The apply and cancel
 * events are followed for whichever vehicle is registered here, and for the own one the HUD panel
 * is updated as well.
 */
#include "game/battle/bonuses/EffectRouter.h"

#include "engine/base/Log.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/hud/notices/IEPanel.h"
#include "game/model/GameData.h"
#include "game/ports/IConsumablesModel.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

// Both arguments are kept as references and must outlive the router.
EffectRouter::EffectRouter(BattleControllerVehicles& registry, IConsumablesModel& consumablesModel)
    : registry(registry), consumablesModel(consumablesModel) {
    // Early, so that the other handlers find the vehicle up to date.
    subscriptions.Add(EventId::ItemTaken, {this, &EffectRouter::OnItemTaken}, Dispatcher::RAISED_PRIORITY);
    subscriptions.Add(EventId::ShellEffect, {this, &EffectRouter::OnShellEffect});
    subscriptions.Add(EventId::VehicleEffectRequest, {this, &EffectRouter::OnVehicleEffectRequest});
    subscriptions.Add(EventId::VehicleEffectApply, {this, &EffectRouter::OnVehicleEffectApply});
    subscriptions.Add(EventId::VehicleEffectCancelled, {this, &EffectRouter::OnVehicleEffectCancel});
}

void EffectRouter::OnItemTaken(EventId, EventInfo* info) {
    const auto taken = info->As<ItemTakenEvent>();
    // BonusDispatcher::Grant sends this event to the taker's client alone, so a bonus for a
    // vehicle that isn't registered here is lost with a warning.
    if (VehicleController* vehicle = registry.TryGetVehicle(taken.takerId))
        vehicle->TakeBonus(taken.type, taken.amount);
    else
        LogWarning(
            "Got network event TakeBonus with type '{0}' but vehicle not registered. Maybe still "
            "initializing!",
            taken.type);
}

void EffectRouter::OnShellEffect(EventId, EventInfo* info) {
    const auto request = info->As<EffectEvent>();
    // Only the player named in the event reacts, and only while he has a vehicle.
    if (registry.MyVehicle() && request.playerId == BattleController::MyPlayerId())
        registry.MyVehicle()->ApplyEffect(*VehicleEffect::Deserialize(request.effect));
}

/// Only its owner may change a vehicle, so the others ask him.
void EffectRouter::OnVehicleEffectRequest(EventId, EventInfo* info) {
    const auto request = info->As<EffectEvent>();
    VehicleController* vehicle = registry.TryGetVehicle(request.playerId);
    if (!vehicle || !vehicle->IsMine()) return;
    // The values come from the catalogue: another player could ask for any.
    const std::shared_ptr<VehicleEffect> requested = VehicleEffect::Deserialize(request.effect);
    // Only the consumable's id and the effect's type are used from the message; they select the
    // catalogue entry that is applied.
    const IConsumableInfoModel* consumable = consumablesModel.GetInfo(requested->ConsumableId());
    // An unknown consumable and a known one without a targeted effect of this type end the same
    // way: a warning, and the vehicle stays unchanged.
    if (const VehicleEffect* effect =
            consumable ? consumable->FindTargetedEffect(requested->Type()) : nullptr)
        vehicle->ApplyEffect(*effect);
    else
        LogWarning("An effect for vehicle {0} is dropped: no targeted consumable has it",
                   vehicle->PlayerId());
}

void EffectRouter::OnVehicleEffectApply(EventId, EventInfo* info) {
    const auto request = info->As<EffectEvent>();
    VehicleController* vehicle = registry.TryGetVehicle(request.playerId);
    if (!vehicle) return;
    const std::shared_ptr<VehicleEffect> effect = VehicleEffect::Deserialize(request.effect);
    // The vehicle records the effect before the HUD is considered, so this also happens for other
    // players' vehicles and without a panel. The result tells whether to add a cell or refresh the
    // one already shown.
    const bool isNew = vehicle->FixateEffect(effect);
    if (vehicle != registry.MyVehicle() || !IEPanel::Instance) return;
    if (isNew)
        IEPanel::Instance->AddCell(effect);
    else
        IEPanel::Instance->UpdateCell(static_cast<int>(effect->Type()));
}

void EffectRouter::OnVehicleEffectCancel(EventId, EventInfo* info) {
    const auto cancelled = info->As<EffectCancelledEvent>();
    VehicleController* vehicle = registry.TryGetVehicle(cancelled.playerId);
    if (!vehicle) return;
    // Looked up before TakeEffectAway: the event holds only the effect's id, while the panel's
    // cells go by type, which can't be found once the effect is gone. An unknown id leaves the
    // panel alone.
    const auto* effect = vehicle->Effects().Find(cancelled.effectId);
    if (effect && vehicle == registry.MyVehicle() && IEPanel::Instance)
        IEPanel::Instance->RemoveCell(static_cast<int>((*effect)->Type()));
    vehicle->TakeEffectAway(cancelled.effectId);
}
