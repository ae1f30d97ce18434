/*
 * Registers the tuning values of the bots by name and loads the asset that holds them into one
 * shared instance. AssetLoading has to succeed before Current() is used, because that dereferences
 * the instance without a check; the constructor of BotAI already relies on it.
 */
#include "game/bots/BotSettings.h"

#include "game/app/bundles/AssetBundleManager.h"

ENGINE_MEMBERS(BotSettings, engine::Asset) {
    // Values with `Sqr` in their names are squares, which spares the comparisons a root. To double
    // a distance, multiply its value by four.
    members.Field("clearWaypointSqrDistance", &BotSettings::clearWaypointSqrDistance);
    members.Field("pathUpdateDelays", &BotSettings::pathUpdateDelays);
    // The default of 2 is a speed of about 1.41 m/s.
    members.Field("stuckVelocitySqrMagnitude", &BotSettings::stuckVelocitySqrMagnitude);
    members.Field("stuckAngle", &BotSettings::stuckAngle);
    members.Field("timesToStuck", &BotSettings::timesToStuck);
    members.Field("spotRadius", &BotSettings::spotRadius);
    members.Field("maxTimeOnSpot", &BotSettings::maxTimeOnSpot);
    members.Field("timesToMoveBack", &BotSettings::timesToMoveBack);
    members.Field("moveBackSpeeds", &BotSettings::moveBackSpeeds);
    // The default of 5 is a distance of about 2.24 m.
    members.Field("stuckMinSqrDistanceToOtherVehicle", &BotSettings::stuckMinSqrDistanceToOtherVehicle);
    members.Field("findingPosDelaysTarget", &BotSettings::findingPosDelaysTarget);
    members.Field("findingPosDelaysFighter", &BotSettings::findingPosDelaysFighter);
    members.Field("findingPosDelaysAgressor", &BotSettings::findingPosDelaysAgressor);
    members.Field("findingPosDelaysTutorial", &BotSettings::findingPosDelaysTutorial);
    members.Field("findingTargetDelaysTarget", &BotSettings::findingTargetDelaysTarget);
    members.Field("findingTargetDelaysFighter", &BotSettings::findingTargetDelaysFighter);
    members.Field("findingTargetDelaysAgressor", &BotSettings::findingTargetDelaysAgressor);
    members.Field("stopSqrDistanceToOtherVehicles", &BotSettings::stopSqrDistanceToOtherVehicles);
    members.Field("revengeDelays", &BotSettings::revengeDelays);
    members.Field("revengeTimes", &BotSettings::revengeTimes);
    members.Field("targetBotRevengeChance", &BotSettings::targetBotRevengeChance);
    // Also held against a square, though its name does not say so: the default of 20 reaches about
    // 4.47 m.
    members.Field("oneShotTargetCheckDistance", &BotSettings::oneShotTargetCheckDistance);
    members.Field("broForgivenessTimeout", &BotSettings::broForgivenessTimeout);
    members.Field("setTargetPreferenceDelay", &BotSettings::setTargetPreferenceDelay);
    members.Field("seekingBonusDelays", &BotSettings::seekingBonusDelays);
    members.Field("bonusSeekingRadius", &BotSettings::bonusSeekingRadius);
}

engine::Task<> BotSettings::AssetLoading() {
    const auto loaded = co_await AssetBundles::AssetBundleManager::LoadGameAssetAsync<BotSettings>(
        "vehicles/battle", "BotSettings");
    // A failed load leaves `Instance` as it was: null the first time, or the settings of an
    // earlier load.
    if (loaded)
        Instance = loaded;
    else
        engine::LogError("BotSettings wasn't loaded!");
}
