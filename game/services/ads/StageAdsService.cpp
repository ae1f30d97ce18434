/*
 * Turns the events of the ad client into an outcome for the video being shown. Show records the
 * placement and starts a watchdog; a finish, an error or a timeout then leads to
 * OnStageAdsDidFinish, which clears that state before it tells the listeners. Reports for a
 * placement other than the current one are ignored.
 */
#include "game/services/ads/StageAdsService.h"

#include "engine/base/Log.h"
#include "game/services/ServiceSettings.h"
#include "game/services/analytics/ReportingClients.h"

ENGINE_MEMBERS(StageAdsService, ThirdPartyAdsService) {
    members.OptionalService(&StageAdsService::client);
    members.OptionalService(&StageAdsService::crashReporter);
    members.Service(&StageAdsService::serviceSettings);
}

bool StageAdsService::Initialize() {
    // These checks come before the listener is added, so a refused start leaves nothing
    // registered.
    if (!client || !client->IsSupported() || !IsSupportedOnCurrentPlatform()) return false;
    // Listening starts first, so that an event raised during Initialize is not missed.
    client->AddListener(*this);
    client->Initialize(
        serviceSettings->Get(ServiceSettingsKeys::Service::StageAds, ServiceSettingsKeys::Field::GameID));
    return true;
}

void StageAdsService::Terminate() {
    if (client) client->RemoveListener(*this);
}

void StageAdsService::ShowInterstitial() {
    // Reporting the failure at once lets the manager go on to its next service.
    if (!client || !IsSupportedOnCurrentPlatform() || !client->IsReady(kInterstitialPlacement))
        return ClosingCallback(false);
    OnRewardedVideoShown();
    Show(kInterstitialPlacement);
}

void StageAdsService::ShowRewardedVideo() {
    engine::LogInfo("ShowRewardedVideo: ");
    Show(kRewardedPlacement);
}

void StageAdsService::Show(std::string_view placementId) {
    // This is a view and not a copy, which works because both callers pass constants that live for
    // the whole run.
    showing = placementId;
    // The state and the timer are set before the client is called: if it answered within Show, the
    // finish would find its placement and stop the timer.
    RestartWatchdog(kStartTimeout);
    client->Show(placementId);
}

void StageAdsService::RestartWatchdog(float seconds) {
    // Stopping the old timer keeps a single one running: 10 seconds from the request, replaced by
    // 180 once the video starts.
    watchdog.Stop();
    watchdog = StartRoutine(FailAfter(seconds));
}

engine::Routine StageAdsService::FailAfter(float seconds) {
    co_await engine::RealSeconds(seconds);
    engine::LogWarning("[StageAdsService] no response for {0} within {1} s", showing, seconds);
    OnStageAdsDidFinish(showing, AdResult::Failed);
}

void StageAdsService::OnStageAdsReady(std::string_view placementId) {
    if (placementId == kRewardedPlacement) OnRewardedVideoLoaded();
}

void StageAdsService::OnStageAdsDidError(std::string_view message) {
    engine::LogError("[StageAdsService] OnStageAdsDidError: {0}", message);
    if (crashReporter) {
        crashReporter->Log("[StageAdsService] OnStageAdsDidError");
        crashReporter->LogNonFatal(message);
    }
    // An error between videos is only logged, as nobody waits for an outcome then.
    if (!showing.empty()) OnStageAdsDidFinish(showing, AdResult::Failed);
}

void StageAdsService::OnStageAdsDidStart(std::string_view placementId) {
    if (placementId == showing) RestartWatchdog(kPlaybackTimeout);
}

void StageAdsService::OnStageAdsDidFinish(std::string_view placementId, AdResult result) {
    if (placementId != showing) return;  // a duplicate, or one that came after its timeout
    // A value without a name lies outside the enum, and counts as a failure so that the waiting
    // side still gets an answer.
    if (engine::NameOf(result).empty()) {
        engine::LogInfo("There is a unknow result: {0}", result);
        result = AdResult::Failed;
    }
    // Cleared before the callbacks run, because one of them may request the next video; clearing
    // afterwards would wipe out the new placement and stop its timer.
    showing = {};
    watchdog.Stop();
    if (placementId == kRewardedPlacement) {
        if (result == AdResult::Finished) OnRewardedVideoFinished();
        if (result == AdResult::Skipped) OnRewardedVideoClosed();
        if (result == AdResult::Failed) OnRewardedVideoFailedToLoad();
    }
    ClosingCallback(result == AdResult::Finished);
}
