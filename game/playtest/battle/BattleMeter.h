#pragma once

#include <map>

#include "game/app/Dispatcher.h"

class VehicleController;

namespace playtest {

/// What one client sees of a battle, from the appearance of its own tank on.
struct BattleFigures {
    int vehicles = 0;  // the most that were in it at once
    int kills = 0;
    double firstHitSeconds = -1;     // until anybody took damage
    double longestStuckSeconds = 0;  // that a bot of this client stayed on one spot without firing from it
    int falls = 0;                   // vehicles that got below the ground, or stayed on their backs
    int ownShots = 0, ownHits = 0;
    int ownRank = 0;  // by score among all vehicles, from 1
    // How fair this client's bots are: for how long they hunted the own tank without seeing it, for how much of that with
    // the gun on it, and how often one of them hit it as soon as it came into sight.
    double hiddenSeconds = 0, aimedHiddenSeconds = 0;
    int hitsAtFirstSight = 0;
    double seconds = 0;
    // Of the main thread; the worst frame after the first second.
    double cpuSeconds = 0, worstFrameSeconds = 0;
};

class BattleMeter {
public:
    BattleMeter();

    /// After each frame, with the processor time that it took.
    void Measure(double cpuSeconds);
    /// Of the running battle, or the last one.
    const BattleFigures& Figures() const { return figures; }

private:
    struct Track {
        engine::Vector3 spot;
        double onSpotSince = 0, uprightAt = 0;
        double inSightSince = -1;  // of the own vehicle; negative while it is hidden
        bool hasFallen = false, wasStuck = false;
    };

    void Follow(const VehicleController& vehicle, const VehicleController& own);
    void WatchGun(const VehicleController& bot, const VehicleController& own, Track& track);
    void OnMainVehicleAppeared(EventId, EventInfo*);
    void OnVehicleKilled(EventId, EventInfo*) { ++figures.kills; }
    void OnDamageApplied(EventId, EventInfo* info);

    Dispatcher::Subscriptions subscriptions;
    BattleFigures figures;
    std::map<int, Track> tracks;  // by player id
    bool wasLoaded = false;
};

}  // namespace playtest
