/*
 * Runs two separate flows over one list of ad services. An interstitial request collects the
 * services enabled for its place into a queue and tries them from the front until one succeeds or
 * none is left, and Close then runs the callback of the caller. Rewarded videos use one service,
 * chosen when the profile first arrives, and end in EndRewardedVideo. Both flows clear their
 * stored callbacks before running one, so a callback may start the next request.
 */
#include "game/services/ads/ThirdPartyAdsManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/services/ads/ThirdPartyAdsService.h"
#include "game/util/CollectionExtensions.h"

using engine::operator&;

ENGINE_MEMBERS(ThirdPartyAdsManager, engine::Component) {
    members.Field("services", &ThirdPartyAdsManager::services);
    members.Service(&ThirdPartyAdsManager::profile);
}

void ThirdPartyAdsManager::OnStart() {
    subscriptions.Add(EventId::ProfileInfoLoadedFromServer,
                      {this, &ThirdPartyAdsManager::InitializeRewardedVideoService});
    // Drops empty handles along with services that refuse to start, so the searches and sorting
    // below can use the entries without a check.
    std::erase_if(services, [](const auto& service) { return !service || !service->Initialize(); });
}

void ThirdPartyAdsManager::OnDestroy() {
    for (const auto& service : services) {
        // Unlike the loops above the scene's end, this one checks the handle, since a service may
        // have been destroyed before the manager.
        if (service) service->Terminate();
    }
    closing = nullptr;
}

ThirdPartyAdsService* ThirdPartyAdsManager::FindService(std::string_view parsingKey) const {
    for (const auto& service : services) {
        if (service->ParsingKey() == parsingKey) return service.Get();
    }
    return nullptr;
}

// Lower numbers come first, and equal ones keep their order: A, B, C with priorities 2, 1, 1
// become B, C, A. The order is renewed before use because SetupService can bring new settings in
// between.
void ThirdPartyAdsManager::SortByPriority() {
    std::stable_sort(services.begin(), services.end(), [](const auto& a, const auto& b) {
        return a->Settings().Priority < b->Settings().Priority;
    });
}

void ThirdPartyAdsManager::SetupService(std::string_view serviceName, const engine::Value& settingsDict) {
    // Read before the search, so it takes effect even when no service matches the name.
    CollectionExtensions::Extract(settingsDict, "freeAdsDays", GameData::adsFreeDaysQuantity, false);
    if (ThirdPartyAdsService* service = FindService(serviceName))
        return service->Setup(ThirdPartyAdsService::AdsSettings::Parse(settingsDict));
    engine::LogWarning(
        "All referenced ThirdPartyAdsService doesn't match received settings key \"{0}\"! Try to assign "
        "proper parsing key for suitable ThirdPartyAdsService in ThirdPartyAdsManager or check incoming "
        "data.",
        serviceName);
}

// --- Interstitials

void ThirdPartyAdsManager::ShowInterstitialVideo(AdsShowingMode targetPlace,
                                                 std::function<void()> closingCallback) {
    isShowing = true;
    closing = std::move(closingCallback);
    // No ads during the battle tutorial, but the caller still gets its callback.
    if (profile->IsBattleTutorial()) return Close();

    SortByPriority();
    showingServices.clear();
    for (const auto& service : services) {
        // ShowingMode is a set of bits, one or more places at once: with 5, a place of 4 gives 4
        // and the service is queued, while a place of 2 gives 0 and it is passed over.
        if ((service->Settings().ShowingMode & targetPlace) != AdsShowingMode::Nowhere)
            showingServices.push_back(service);
    }
    if (showingServices.empty()) {
        // Without any network this is the normal course of things, not worth a warning on every battle.
        engine::Log(
            services.empty() ? engine::LogLevel::Info : engine::LogLevel::Warning,
            engine::Format("showingServices.Count = 0 for targetPlace {0}. Skip showing ads!", targetPlace));
        return Close();
    }
    engine::LogInfo("Show Ads {0}", showingServices.front()->ParsingKey());
    ShowNextInterstitial();
}

void ThirdPartyAdsManager::ShowNextInterstitial() {
    ThirdPartyAdsService& service = *showingServices.front();
    // The service may report after the manager is gone, so the callback holds a handle and checks
    // it instead of trusting a bare pointer.
    service.SetClosingCallback([self = engine::Handle(this)](bool success) {
        if (self) self->ShowingCallback(success);
    });
    // A service that is not ready can report back inside this call, which moves the queue on and
    // re-enters this method. Code added after this line could find a different service in front.
    service.ShowInterstitial();
}

void ThirdPartyAdsManager::ShowingCallback(bool success) {
    // The front entry is the one that just reported, so a size of 1 means nothing is left to try.
    // With A and B queued, a failure of A shows B, and a failure of B closes.
    if (success || showingServices.size() < 2) return Close();
    showingServices.pop_front();
    ShowNextInterstitial();
}

void ThirdPartyAdsManager::Close() {
    // Emptying the member first means a second Close runs nothing, and a request made inside the
    // callback can store its own without losing it here.
    if (const auto callback = std::exchange(closing, nullptr)) callback();
    isShowing = closing != nullptr;  // the callback may have requested the next one
}

// --- Rewarded videos

void ThirdPartyAdsManager::InitializeRewardedVideoService(EventId id, EventInfo*) {
    // Runs once: a later profile load neither changes the chosen service nor adds the handlers a
    // second time.
    subscriptions.Remove(id);
    SortByPriority();
    // Either the profile names the platform, matched by parsing key, or the first service after
    // sorting is taken.
    if (!profile->AdsServicesByPriority())
        rewardedVideoService = FindService(profile->AdsPlatform());
    else if (!services.empty())
        rewardedVideoService = services.front();
    // Without a service HasRewardedVideos stays false, and requests for rewarded videos return
    // without running a callback.
    if (!rewardedVideoService) return;

    rewardedVideoService->OnRewardedVideoFinished.Add(this, &ThirdPartyAdsManager::OnRewardedVideoFinished);
    // Closing a video early and failing to load it both end in the failure callback of the caller.
    rewardedVideoService->OnRewardedVideoClosed.Add(this, &ThirdPartyAdsManager::OnRewardedVideoFailed);
    rewardedVideoService->OnRewardedVideoFailedToLoad.Add(this, &ThirdPartyAdsManager::OnRewardedVideoFailed);
}

bool ThirdPartyAdsManager::HasRewardedVideos() const {
    return rewardedVideoService && rewardedVideoService->HasRewardedVideos();
}

void ThirdPartyAdsManager::ShowRewardedVideo(std::function<void()> successCallback,
                                             std::function<void()> failedCallback) {
    if (!HasRewardedVideos()) return;
    // Stored before the video is requested, so that a service answering at once finds them.
    rewardedSuccess = std::move(successCallback);
    rewardedFailure = std::move(failedCallback);
    rewardedVideoService->ShowRewardedVideo();
}

// The outcome is taken by value because it is a copy of one of the two members cleared here. It
// runs last, so it can request another video and store new callbacks.
void ThirdPartyAdsManager::EndRewardedVideo(std::function<void()> outcome) {
    rewardedSuccess = rewardedFailure = nullptr;
    if (outcome) outcome();
}
