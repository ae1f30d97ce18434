#include "game/battle/bonuses/EffectRouter.h"

#include "engine/base/Log.h"
#include "game/battle/BattleController.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/hud/notices/IEPanel.h"
#include "game/model/GameData.h"
#include "game/ports/IConsumablesModel.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

EffectRouter::EffectRouter(BattleControllerVehicles& registry) : registry(registry) {
    // Early, so that the other handlers find the vehicle up to date.
    subscriptions.Add(EventId::ItemTaken, {this, &EffectRouter::OnItemTaken}, 2);
    subscriptions.Add(EventId::ShellEffect, {this, &EffectRouter::OnShellEffect});
    subscriptions.Add(EventId::VehicleEffectRequest, {this, &EffectRouter::OnVehicleEffectRequest});
    subscriptions.Add(EventId::VehicleEffectApply, {this, &EffectRouter::OnVehicleEffectApply});
    subscriptions.Add(EventId::VehicleEffectCancelled, {this, &EffectRouter::OnVehicleEffectCancel});
}

void EffectRouter::OnItemTaken(EventId, EventInfo* info) {
    const auto& taken = info->As<EventInfo_III>();
    const auto type = static_cast<BonusType>(taken.int1);
    if (VehicleController* vehicle = registry.TryGetVehicle(taken.int3))
        vehicle->TakeBonus(type, taken.int2);
    else
        LogWarning(
            "Got network event TakeBonus with type '{0}' but vehicle not registered. Maybe still "
            "initializing!",
            type);
}

void EffectRouter::OnShellEffect(EventId, EventInfo* info) {
    auto& payload = info->As<EventInfo_U>();
    if (registry.MyVehicle() && payload.Item(0).As<int>() == BattleController::MyPlayerId())
        registry.MyVehicle()->ApplyEffect(*VehicleEffect::Deserialize(payload.Item(1)));
}

/// Only its owner may change a vehicle, so the others ask him.
void EffectRouter::OnVehicleEffectRequest(EventId, EventInfo* info) {
    auto& payload = info->As<EventInfo_U>();
    VehicleController* vehicle = registry.TryGetVehicle(payload.Item(0).As<int>());
    if (!vehicle || !vehicle->IsMine()) return;
    // The values come from the catalogue: another player could ask for any.
    const std::shared_ptr<VehicleEffect> requested = VehicleEffect::Deserialize(payload.Item(1));
    const IConsumableInfoModel* consumable =
        GameData::Instance->ConsumablesModel().GetInfo(requested->ConsumableId());
    if (const VehicleEffect* effect =
            consumable ? consumable->FindTargetedEffect(requested->Type()) : nullptr)
        vehicle->ApplyEffect(*effect);
    else
        LogWarning("An effect for vehicle {0} is dropped: no targeted consumable has it",
                   vehicle->PlayerId());
}

void EffectRouter::OnVehicleEffectApply(EventId, EventInfo* info) {
    auto& payload = info->As<EventInfo_U>();
    VehicleController* vehicle = registry.TryGetVehicle(payload.Item(0).As<int>());
    if (!vehicle) return;
    const std::shared_ptr<VehicleEffect> effect = VehicleEffect::Deserialize(payload.Item(1));
    const bool isNew = vehicle->FixateEffect(effect);
    if (vehicle != registry.MyVehicle() || !IEPanel::Instance) return;
    if (isNew)
        IEPanel::Instance->AddCell(effect);
    else
        IEPanel::Instance->UpdateCell(static_cast<int>(effect->Type()));
}

void EffectRouter::OnVehicleEffectCancel(EventId, EventInfo* info) {
    const auto& cancelled = info->As<EventInfo_II>();
    VehicleController* vehicle = registry.TryGetVehicle(cancelled.int1);
    if (!vehicle) return;
    const auto* effect = vehicle->Effects().Find(cancelled.int2);
    if (effect && vehicle == registry.MyVehicle() && IEPanel::Instance)
        IEPanel::Instance->RemoveCell(static_cast<int>((*effect)->Type()));
    vehicle->TakeEffectAway(cancelled.int2);
}
