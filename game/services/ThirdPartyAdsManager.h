// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"
#include "game/ports/IThirdPartyAdsManager.h"

/// No advertising network is connected, so whoever waits for an advertisement goes on at once.
class ThirdPartyAdsManager : public engine::Component, public IThirdPartyAdsManager {
    ENGINE_CLASS(ThirdPartyAdsManager)
public:
    void ShowInterstitialVideo(AdsShowingMode place, std::function<void()> closed) override;
    /// `success` when it was watched to its end, else `failure`; neither when no video is ready.
    void ShowRewardedVideo(std::function<void()> /*success*/, std::function<void()> /*failure*/) {}
    void SetupService(std::string_view name, const engine::Value& settings) override;
    bool HasRewardedVideos() const override { return false; }
};
