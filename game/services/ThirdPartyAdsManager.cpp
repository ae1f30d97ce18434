/*
 * Answers requests for ads at once, with no network behind them.
 */
#include "game/services/ThirdPartyAdsManager.h"

#include "engine/base/Log.h"
#include "game/model/GameData.h"
#include "game/util/CollectionExtensions.h"

ENGINE_MEMBERS(ThirdPartyAdsManager, engine::Component) {}

void ThirdPartyAdsManager::ShowInterstitialVideo(AdsShowingMode, std::function<void()> closed) {
    // Runs before the call returns, so the caller must be ready for it, and an empty function
    // would throw.
    closed();
}
void ThirdPartyAdsManager::SetupService(std::string_view name, const engine::Value& settings) {
    // Read whatever the service is called, since this setting belongs to the game data.
    CollectionExtensions::Extract(settings, "freeAdsDays", GameData::adsFreeDaysQuantity, false);
    engine::LogWarning("There is no advertising service for {0}", name);
}
