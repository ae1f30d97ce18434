#pragma once

#include <deque>
#include <functional>
#include <vector>

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/ports/IThirdPartyAdsManager.h"

class IProfile;
class ThirdPartyAdsService;

/// The front of the ad networks. An interstitial is offered to the services that the server has enabled for its
/// place, by priority, until one shows it; rewarded videos come from the one service that the profile chooses.
class ThirdPartyAdsManager : public engine::Component, public IThirdPartyAdsManager {
    ENGINE_CLASS(ThirdPartyAdsManager)
public:
    /// `closingCallback` runs exactly once, whether or not anything was shown.
    void ShowInterstitialVideo(AdsShowingMode targetPlace, std::function<void()> closingCallback) override;
    /// From the request of an interstitial until its callback has run.
    bool IsShowing() const { return isShowing; }

    bool HasRewardedVideos() const override;
    /// One of the callbacks runs, once; neither does when HasRewardedVideos is false.
    void ShowRewardedVideo(std::function<void()> successCallback, std::function<void()> failedCallback);

    /// Applies the server options of the service with this parsing key.
    void SetupService(std::string_view serviceName, const engine::Value& settingsDict) override;

    /// After the start, only those that initialized.
    std::vector<engine::Handle<ThirdPartyAdsService>> services;

protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    ThirdPartyAdsService* FindService(std::string_view parsingKey) const;
    void SortByPriority();
    void InitializeRewardedVideoService(EventId id, EventInfo* info);
    void ShowNextInterstitial();
    void ShowingCallback(bool success);
    void Close();
    void OnRewardedVideoFinished() { EndRewardedVideo(rewardedSuccess); }
    void OnRewardedVideoFailed() { EndRewardedVideo(rewardedFailure); }
    void EndRewardedVideo(std::function<void()> outcome);

    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;

    std::deque<engine::Handle<ThirdPartyAdsService>> showingServices;  // still to try, the current one first
    std::function<void()> closing;
    bool isShowing = false;

    engine::Handle<ThirdPartyAdsService> rewardedVideoService;
    std::function<void()> rewardedSuccess, rewardedFailure;
};
