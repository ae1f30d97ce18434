#pragma once

#include "game/model/records/BonusType.h"

class IProfile;
class ISceneLauncher;
class Notifier;
class ScoreCounter;
class VehicleController;

/// Credits a vehicle, and its player, with what it picks up.
class BonusCollector {
public:
    BonusCollector(VehicleController& vehicle, IProfile& profile, ScoreCounter& scoreCounter,
                   Notifier& notifier, ISceneLauncher& sceneLauncher)
        : vehicle(vehicle),
          profile(profile),
          scoreCounter(scoreCounter),
          notifier(notifier),
          sceneLauncher(sceneLauncher) {}

    /// Only the owner takes it. Bots get no money or fuel.
    void TakeBonus(BonusType type, int amount);

private:
    void TakeExperienceBonus(int amount);
    void TakeGoldBonus(int amount);
    void TakeSilverBonus(int amount);
    void TakeHealthBonus();
    void TakeFuelBonus();

    VehicleController& vehicle;
    IProfile& profile;
    ScoreCounter& scoreCounter;
    Notifier& notifier;
    ISceneLauncher& sceneLauncher;
};
