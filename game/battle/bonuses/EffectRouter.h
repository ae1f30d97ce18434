#pragma once

#include "engine/base/Object.h"
#include "game/app/Dispatcher.h"

class BattleControllerVehicles;
class IConsumablesModel;

/// Hands the events about pick-ups and effects to the vehicles that they name, and shows the own vehicle's effects on
/// the HUD.
class EffectRouter : public engine::Object {
public:
    EffectRouter(BattleControllerVehicles& registry, IConsumablesModel& consumablesModel);

private:
    void OnItemTaken(EventId, EventInfo* info);
    void OnShellEffect(EventId, EventInfo* info);
    void OnVehicleEffectRequest(EventId, EventInfo* info);
    void OnVehicleEffectApply(EventId, EventInfo* info);
    void OnVehicleEffectCancel(EventId, EventInfo* info);

    BattleControllerVehicles& registry;
    IConsumablesModel& consumablesModel;
    Dispatcher::Subscriptions subscriptions;
};
