#pragma once

#include <functional>
#include <string_view>

#include "engine/base/Enum.h"
#include "engine/base/Value.h"

ENGINE_ENUM(AdsShowingMode, Nowhere = 0, BeforeBattle = 1, AfterBattle = 2, OnQuit = 4, Everywhere = 7)

/// The facade of the ad networks.
class IThirdPartyAdsManager {
public:
    virtual ~IThirdPartyAdsManager() = default;
    /// `closed` always runs: at once when there is nothing to show.
    virtual void ShowInterstitialVideo(AdsShowingMode place, std::function<void()> closed) = 0;
    virtual void SetupService(std::string_view name, const engine::Value& settings) = 0;
    virtual bool HasRewardedVideos() const = 0;
};
