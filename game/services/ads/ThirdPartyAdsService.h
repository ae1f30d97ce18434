#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/system/Device.h"
#include "game/ports/IThirdPartyAdsManager.h"
#include "game/services/analytics/AnalyticsEnums.h"

class IProfile;

/// Marks the sources of advertisement events.
class IAdsService {
public:
    virtual ~IAdsService() = default;
};

namespace AdsServiceExtensions {
void ReportAnalyticsEvent(const IAdsService& source, AnalyticsEnums::Subject service,
                          AnalyticsEnums::Action result, AnalyticsEnums::Label zone, const IProfile& profile);
}

/// The adapter of one ad network, as the ThirdPartyAdsManager sees it.
class ThirdPartyAdsService : public engine::Component {
    ENGINE_CLASS(ThirdPartyAdsService)
public:
    struct AdsSettings {
        /// From the server's {"beforeBattle": true, "afterBattle": ..., "onQuit": ..., "priority": 3}.
        static AdsSettings Parse(const engine::Value& settingsDict);

        AdsShowingMode ShowingMode = AdsShowingMode::Nowhere;  // where it shows interstitials
        int Priority = 10;                                     // lower is tried first
    };

    /// Its key in the server options and in the profile's platform choice.
    const std::string& ParsingKey() const { return parsingKey; }
    virtual const AdsSettings& Settings() const { return settings; }
    virtual void Setup(const AdsSettings& value) { settings = value; }
    virtual bool IsSupportedOnCurrentPlatform() const;
    virtual bool HasRewardedVideos() const = 0;

    /// False when it cannot work here.
    virtual bool Initialize() = 0;
    virtual void Terminate() = 0;
    /// Ends in the closing callback, at once when there is nothing to show.
    virtual void ShowInterstitial() = 0;
    /// Ends in OnRewardedVideoFinished, OnRewardedVideoClosed or OnRewardedVideoFailedToLoad.
    virtual void ShowRewardedVideo() = 0;

    /// Arms a callback that runs at most once, with whether an ad was shown.
    void SetClosingCallback(std::function<void(bool)> callback) { closingCallback = std::move(callback); }

    engine::Event<> OnRewardedVideoLoaded, OnRewardedVideoFailedToLoad, OnRewardedVideoShown,
        OnRewardedVideoFinished, OnRewardedVideoClosed;

    std::string parsingKey;
    std::vector<engine::Platform> supportedPlatforms;

protected:
    /// Runs and disarms the closing callback.
    void ClosingCallback(bool wasShown);

private:
    AdsSettings settings;
    std::function<void(bool)> closingCallback;
};
