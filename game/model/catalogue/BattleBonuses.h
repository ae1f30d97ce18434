#pragma once

#include "engine/base/OrderedMap.h"
#include "game/model/records/BonusType.h"

/// Weights of the pick-ups that a destroyed vehicle drops.
struct BonusChances {
    int minPlayersForSpawn = 3;
    int goldChanceMin = 10, goldChance = 200, silverChance = 500, experienceChance = 600;
};

/// The size of a pick-up, by the difference between the vehicles' groups.
struct BonusAmounts {
    struct Divider {
        int GetValue(BonusType type, bool forBot, bool instant) const;

        int experienceInstantPlayer = 1, experienceDropPlayer = 1;
        int experienceInstantBot = 1, experienceDropBot = 1;
        int silverPlayer = 1, silverBot = 1;
    };
    /// Logs a warning and returns all 1 for a difference that has no entry.
    Divider GetDivider(int tankGroupDelta) const;
    float GetDividerValue(int tankGroupDelta, BonusType type, bool forBot, bool instant) const;

    float minRandomCoefficient = 1, maxRandomCoefficient = 1;
    engine::OrderedMap<int, Divider> dividers;
};
