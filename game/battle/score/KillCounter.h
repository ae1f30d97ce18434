#pragma once

#include "engine/base/Object.h"
#include "game/app/Dispatcher.h"

class BattleControllerVehicles;
class BattleServer;
class IProfile;
class Notifier;
class ScoreCounter;
class VehicleController;

/// Explodes the victim of each kill, and counts the kill and the death for the vehicles that this client owns.
class KillCounter : public engine::Object {
public:
    KillCounter(BattleControllerVehicles& registry, IProfile& profile, ScoreCounter& scoreCounter,
                BattleServer& battleServer, Notifier& notifier);

    /// Who last destroyed the own vehicle; 0 for nobody, and after the revenge.
    int LastOffender() const { return lastOffender; }

private:
    void OnVehicleKilled(EventId, EventInfo* info);
    void CountDeath(VehicleController& victim, const VehicleController* attacker);
    void CountKill(VehicleController& victim, VehicleController& attacker);

    BattleControllerVehicles& registry;
    IProfile& profile;
    ScoreCounter& scoreCounter;
    BattleServer& battleServer;
    Notifier& notifier;
    Dispatcher::Subscriptions subscriptions;
    int lastOffender = 0;
};
