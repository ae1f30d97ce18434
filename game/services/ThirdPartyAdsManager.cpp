#include "game/services/ThirdPartyAdsManager.h"

ENGINE_MEMBERS(ThirdPartyAdsManager, engine::Component) {}

void ThirdPartyAdsManager::ShowInterstitialVideo(AdsShowingMode, std::function<void()> closed) {
    closed();
}
void ThirdPartyAdsManager::SetupService(std::string_view, const engine::Value&) {}
