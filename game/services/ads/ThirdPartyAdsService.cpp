/*
 * Holds what the ad network adapters share: reading their server settings, the platform check and
 * the one-shot closing callback. The callback is armed first, and the adapter then ends its show
 * through ClosingCallback, which passes on whether an ad was shown. Advertisement events go to
 * analytics with the player's level as their value.
 */
#include "game/services/ads/ThirdPartyAdsService.h"

#include <algorithm>

#include "game/model/IProfile.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/util/CollectionExtensions.h"

using CollectionExtensions::ExtractOrDefault;
using engine::operator|;

ENGINE_MEMBERS(ThirdPartyAdsService, engine::Component) {
    members.Field("parsingKey", &ThirdPartyAdsService::parsingKey);
    members.Field("supportedPlatforms", &ThirdPartyAdsService::supportedPlatforms);
}

void AdsServiceExtensions::ReportAnalyticsEvent(const IAdsService&, AnalyticsEnums::Subject service,
                                                AnalyticsEnums::Action result, AnalyticsEnums::Label zone,
                                                const IProfile& profile) {
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(AnalyticsEnums::Category::Advertisement, service)
                                   .SetAction(result)
                                   .SetLabel(zone)
                                   .SetValue(profile.Level()));
}

ThirdPartyAdsService::AdsSettings ThirdPartyAdsService::AdsSettings::Parse(
    const engine::Value& settingsDict) {
    constexpr std::pair<const char*, AdsShowingMode> kPlaces[] = {
        {"beforeBattle", AdsShowingMode::BeforeBattle},
        {"afterBattle", AdsShowingMode::AfterBattle},
        {"onQuit", AdsShowingMode::OnQuit}};
    AdsSettings parsed;
    for (const auto& [key, place] : kPlaces) {
        // Each true flag adds its place to Nowhere: {"beforeBattle": true, "onQuit": true} gives
        // BeforeBattle | OnQuit, with Priority left at 10.
        if (ExtractOrDefault(settingsDict, key, false)) parsed.ShowingMode = parsed.ShowingMode | place;
    }
    parsed.Priority = ExtractOrDefault(settingsDict, "priority", parsed.Priority);
    return parsed;
}

bool ThirdPartyAdsService::IsSupportedOnCurrentPlatform() const {
    // An empty list means that no platform is supported.
    return std::count(supportedPlatforms.begin(), supportedPlatforms.end(), engine::CurrentPlatform()) > 0;
}

void ThirdPartyAdsService::ClosingCallback(bool wasShown) {
    // Disarmed before the call, so that a callback which arms the next one does not have it wiped
    // afterwards.
    if (const auto callback = std::exchange(closingCallback, nullptr)) callback(wasShown);
}
