#pragma once

#include <memory>

#include "engine/content/Asset.h"
#include "engine/scene/Task.h"
#include "game/util/math/Range.h"

/// The tuning of the bots' AI. Distances are in metres, times in seconds; a range counts only its whole numbers.
class BotSettings : public engine::Asset {
    ENGINE_CLASS(BotSettings)
public:
    /// Null until AssetLoading has succeeded; it stays across scenes.
    inline static std::shared_ptr<BotSettings> Instance;
    static engine::Task<> AssetLoading();
    /// Once they are loaded.
    static const BotSettings& Current() { return *Instance; }

    // --- Driving
    float clearWaypointSqrDistance = 1;  // a corner of the path counts as reached
    DelayRange pathUpdateDelays;         // `min` is also the interval of the obstacle check

    // --- A bot is stuck when it has moved and turned less than this in one of `timesToStuck`
    float stuckVelocitySqrMagnitude = 2;
    float stuckAngle = 0;  // degrees
    DelayRange timesToStuck;
    // ... or when it has stayed within this radius for this long, however it has turned
    float spotRadius = 4, maxTimeOnSpot = 3.5f;
    DelayRange timesToMoveBack, moveBackSpeeds;
    float stuckMinSqrDistanceToOtherVehicle = 5;

    // --- Between two choices of a destination, and of a target
    DelayRange findingPosDelaysTarget, findingPosDelaysFighter, findingPosDelaysAgressor,
        findingPosDelaysTutorial;
    DelayRange findingTargetDelaysTarget, findingTargetDelaysFighter, findingTargetDelaysAgressor;

    // --- Fighting
    DelayRange stopSqrDistanceToOtherVehicles;  // nearer than this, the closest enemy becomes the target
    DelayRange revengeDelays, revengeTimes;
    float targetBotRevengeChance = 85;      // percent
    float oneShotTargetCheckDistance = 20;  // compared with the squared distance
    float broForgivenessTimeout = 40;
    float setTargetPreferenceDelay = 15;

    // --- Pick-ups
    DelayRange seekingBonusDelays;
    float bonusSeekingRadius = 20;
};
