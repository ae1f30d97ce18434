#pragma once

#include <vector>

namespace VQ::Bots {

/// The server's settings for one kind of bot.
struct BotBehaviourType {
    /// The names of their sections in the options, in enum order.
    static constexpr const char* BotTypes[] = {"targetBot", "fighterBot", "agressorBot"};

    struct Chances {
        int id = 0, chance = 0;  // the chance is a weight
    };
    struct Upgrades {
        int minPercent = 0, maxPercent = 0;
    };
    struct TurretRotation {
        float min = 0, max = 0;  // degrees to both sides of straight ahead
        bool canRotate = false, limitRotation = true;
    };

    bool useCamouflages = false, useDecals = false, useConsumables = false;
    int periodOfUse = 0;  // seconds between two tries to use a consumable
    std::vector<Chances> camouflages, decals, consumables;
    int respawnDelay = 0;
    Upgrades upgrades;
    int strength = 100;  // percent of the vehicle's armour and damage
    TurretRotation turretRotation;
};

}  // namespace VQ::Bots
