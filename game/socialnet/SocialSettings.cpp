/*
 * Creates the network services and follows their events through start-up, log-in and log-out.
 * Start-up ends with one event, sent when the services have settled, when a player is logged in,
 * or at the timeout. Logging in or out switches the current service and Platform together and may
 * reload the hangar through the loading scene. Rewards go to the game server first and are then
 * recorded in the profile, with flags that keep a second request from starting while one is open.
 */
#include "game/socialnet/SocialSettings.h"

#include <algorithm>

#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "game/app/Dispatcher.h"
#include "game/hangar/HangarController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/ISceneLauncher.h"
#include "game/server/Manager.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/social/friends/FriendsManager.h"
#include "game/socialnet/Networks.h"
#include "game/socialnet/bridges/CallbackProcessor.h"
#include "game/socialnet/facebook/Facebook.h"
#include "game/socialnet/vk/VkMobile.h"
#include "game/ui/localization/Localizer.h"
#include "game/util/MiscTools.h"

using engine::Handle;
using engine::World;

ENGINE_MEMBERS(SocialSettings, engine::Component) {
    members.Service(&SocialSettings::profile);
    members.Service(&SocialSettings::gameData);
    members.Service(&SocialSettings::http);
    members.Service(&SocialSettings::container);
    members.Service(&SocialSettings::sceneLauncher);
}

// --- Start-up

void SocialSettings::OnCreate() {
    // A duplicate removes itself before it touches Platform or creates any services.
    if (Instance) return Destroy();
    Instance = this;
    Platform = SocialPlatform::Undefined;
    IsHangarReloadRequired = false;
    World::Current().ActiveSceneChanged.Add(this, &SocialSettings::OnActiveSceneChanged);
    StartRoutine(CreateServices());
}

void SocialSettings::OnDestroy() {
    // A duplicate is destroyed too, and must not wipe the platform of the real instance.
    if (Instance == this) Platform = SocialPlatform::Undefined;
}

engine::Routine SocialSettings::CreateServices() {
    // A service may finish in its first frame, so the loading scene must be listening by then.
    co_await engine::Until([] { return !World::Current().ActiveScene().Name().empty(); });
    co_await engine::NextFrame();
    AddService(container->Add<VkMobile>(GetObject()));
    GetObject().Add<CallbackProcessor>();
    AddService(container->Add<SocialNetworks::Facebook>(GetObject()));
    // The fallback for a network that does not settle within 15 seconds. If the platform is
    // defined by then, the call does nothing.
    CallLater({this, &SocialSettings::DefinePlatform}, kStartTimeout);
}

void SocialSettings::AddService(ISocialService& added) {
    services.push_back(&added);
    added.InitializationFinished.Add(this, &SocialSettings::OnInitializationFinished);
    added.LoginSucceed.Add(this, &SocialSettings::OnLogin);
    added.LogoutSucceed.Add(this, &SocialSettings::OnLogout);
}

void SocialSettings::OnInitializationFinished(ISocialService& initialized, SocialInitializationState state) {
    // Removed before the check below, because a failed service could otherwise hold the start back
    // until the timeout.
    if (state == SocialInitializationState::Error) std::erase(services, &initialized);
    // A service with a kept session holds the start back until its log-in is complete.
    const auto isSettled = [](const ISocialService* each) {
        return each->IsInitialized() && !each->IsLoggedIn();
    };
    // Also true for an empty list, so the start goes on when the last remaining service has
    // failed.
    if (std::ranges::all_of(services, isSettled)) DefinePlatform();
}

void SocialSettings::DefinePlatform() {
    // exchange returns the old flag, so only the first of the possible callers sends the event:
    // settled services, a log-in or the timeout.
    if (std::exchange(isPlatformDefined, true)) return;
    Dispatcher::Send(EventId::AfterWebPlatformDefined, EventInfo_SimpleEvent());
}

// --- Log-in and log-out

ISocialService* SocialSettings::LoggedInService() {
    // Callers may ask before the component exists.
    if (!Instance) return nullptr;
    const auto found = std::ranges::find_if(Instance->services, &ISocialService::IsLoggedIn);
    return found == Instance->services.end() ? nullptr : *found;
}

bool SocialSettings::IsLoginOffered(const ISocialService& service) {
    const bool socialRussian = service.Platform() == SocialPlatform::Vkontakte ||
                               service.Platform() == SocialPlatform::Odnoklassniki;
    return !socialRussian || Localizer::LanguageOfTexts() == LocalizationLanguage::Russian;
}

bool SocialSettings::IsAnyServiceAvailable() {
    return Instance && std::ranges::any_of(Instance->services, [](const ISocialService* each) {
               return each->IsLoggedIn() || IsLoginOffered(*each);
           });
}

void SocialSettings::OnLogin(ISocialService& loggedIn) {
    // Both are set before DefinePlatform and LoginSucceed, whose listeners may already ask who is
    // logged in.
    Platform = loggedIn.Platform();
    service = &loggedIn;
    DefinePlatform();
    LoginSucceed();
    // Only a log-in inside the hangar needs this save and reload. During start-up the first
    // request is still to come and carries the identity itself.
    if (gameData->IsHangarScene()) {
        profile->SaveToServer([self = Handle(this)](Http::IResponse*, bool) {
            if (self) self->OnLinkSaved();
        });
    }
    FriendsManager::ForceUpdateFriends();
}

void SocialSettings::OnLinkSaved() {
    AnalyticsWrapper::LogSocial(Platform);
    if (GameData::isBonusForSocialActivityEnabled) service->UpdateSocialActivity();
    // A slow save must not pull the player out of a battle that he has entered meanwhile.
    if (!gameData->IsHangarScene() || std::exchange(IsHangarReloadRequired, true)) return;
    sceneLauncher->GotoLoadingScene();
}

void SocialSettings::OnLogout() {
    // A reload that is already pending makes this log-out a no-op, so the loading scene is not
    // requested twice.
    if (IsHangarReloadRequired) return;
    // Back to the null object, so that `service` can always be called. This comes before
    // LogoutSucceed, so listeners find the player logged out.
    service = &noService;
    Platform = SocialPlatform::Undefined;
    LogoutSucceed();
    IsHangarReloadRequired = true;
    sceneLauncher->GotoLoadingScene();
}

engine::Routine SocialSettings::PostScreenshot(std::string text) {
    // The picture is taken once the frame is finished, not halfway through it.
    co_await engine::EndOfFrame();
    service->Post(text, MiscTools::GetScreenshot());
}

// --- Rewards

bool SocialSettings::IsBonusForInviteAvailable() {
    // The null checks come first because the last condition reads the profile through Instance.
    return Instance && HangarController::Instance && !PlatformFacebook() &&
           Instance->profile->IsFuelForInviteAvailable();
}

void SocialSettings::ClaimInviteBonus(AnalyticsEnums::Action via) {
    // The flag is raised only when the bonus is available, and it blocks further claims until the
    // server answers.
    if (!IsBonusForInviteAvailable() || std::exchange(Instance->isClaimingInviteBonus, true)) return;
    Http::Manager::Instance->FuelForInvite([self = Instance, via](bool isSuccess, auto&) {
        if (self) self->OnInviteBonus(isSuccess, via);
    });
}

void SocialSettings::OnInviteBonus(bool isSuccess, AnalyticsEnums::Action via) {
    using namespace AnalyticsEnums;
    // Cleared on failure as well, so that a later invitation can claim again.
    isClaimingInviteBonus = false;
    if (!isSuccess) return;
    engine::LogInfo("Fuel inreased by {0}", GameData::fuelForInvite);
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(Category::FuelBuying)
                                   .SetAction(via)
                                   .SetLabel(Subject::PlayerLevel, profile->Level())
                                   .SetValue(profile->Gold()));
}

// Covers arrival in the hangar after a log-in elsewhere, for which OnLogin does no save and so no
// update.
void SocialSettings::OnActiveSceneChanged(engine::Scene&) {
    if (GameData::isBonusForSocialActivityEnabled && IsLoggedIn() && gameData->IsHangarScene())
        service->UpdateSocialActivity();
}

void SocialSettings::ReportSocialActivity(SocialAction action) {
    // insert reports false when the action is already in the set, so a repeated report is dropped
    // while different actions can run side by side.
    if (!reportsInFlight.insert(action).second) return;
    const auto request = http->CreateRequest("/player/socialActivity");
    request->Form().Add("action", engine::NameOf(action));
    const Handle self = this;
    http->StartAsyncRequest(
        request,
        [self, action](Http::IResponse&) {
            if (!self) return;
            // The action stays in flight until this save has answered too; only then is it
            // recorded as done.
            self->profile->SaveToServer([self, action](Http::IResponse*, bool) {
                if (self) self->OnActivitySaved(action);
            });
        },
        [self, action](Http::IResponse&) {
            // Frees the action, so a later call can report it again.
            if (self) self->reportsInFlight.erase(action);
        });
}

void SocialSettings::ReportSocialActivity(std::string_view actionName) {
    const auto action = engine::ParseEnum<SocialAction>(actionName);
    // The round trip through NameOf admits only the exact name, should the parser accept a looser
    // spelling.
    if (!action || engine::NameOf(*action) != actionName)
        return engine::LogWarning("Unknown social action: {0}", actionName);
    ReportSocialActivity(*action);
}

void SocialSettings::OnActivitySaved(SocialAction action) {
    // Recorded before the service updates, so that it already sees the action as done. The check
    // keeps the list free of duplicates.
    if (!Networks::HasDone(*profile, action)) profile->SocialActivity().push_back(action);
    service->UpdateSocialActivity();
    reportsInFlight.erase(action);
}

// --- For screens

std::string_view SocialSettings::PlatformToName(SocialPlatform platform) {
    // These two are shown under their Russian names, the others under the name of their enum
    // value.
    if (platform == SocialPlatform::Vkontakte) return "ВКонтакте";
    if (platform == SocialPlatform::Odnoklassniki) return "Одноклассники";
    return engine::NameOf(platform);
}

std::string SocialSettings::GetSocialNetworkLogo(SocialPlatform platform, SocialNetworkIconType iconType) {
    return engine::Format("{0}_{1}", engine::NameOf(iconType), VQ::Models::WireKey(platform));
}
