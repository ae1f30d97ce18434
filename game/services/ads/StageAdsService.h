#pragma once

#include <string_view>

#include "game/services/ads/AdClient.h"
#include "game/services/ads/ThirdPartyAdsService.h"

class ICrashReporterClient;
class ServiceSettings;

/// The adapter of the StageAds network. A battle entry or a quit may be waiting for its video, so a client that
/// reports an error, or stays silent, counts as having failed to show it.
class StageAdsService : public ThirdPartyAdsService, public IAdListener {
    ENGINE_CLASS(StageAdsService)
public:
    static constexpr std::string_view kInterstitialPlacement = "video", kRewardedPlacement = "rewardedVideo";
    /// Real seconds within which a requested video must start, and then end.
    static constexpr float kStartTimeout = 10, kPlaybackTimeout = 180;

    bool HasRewardedVideos() const override { return client && client->IsReady(kRewardedPlacement); }
    bool Initialize() override;
    void Terminate() override;
    void ShowInterstitial() override;
    void ShowRewardedVideo() override;

    void OnStageAdsReady(std::string_view placementId) override;
    void OnStageAdsDidError(std::string_view message) override;
    void OnStageAdsDidStart(std::string_view placementId) override;
    void OnStageAdsDidFinish(std::string_view placementId, AdResult result) override;

private:
    void Show(std::string_view placementId);
    void RestartWatchdog(float seconds);
    engine::Routine FailAfter(float seconds);

    IAdClient* client = nullptr;
    ICrashReporterClient* crashReporter = nullptr;
    ServiceSettings* serviceSettings = nullptr;
    std::string_view showing;  // one of the two placements; empty between videos
    engine::RoutineHandle watchdog;
};
