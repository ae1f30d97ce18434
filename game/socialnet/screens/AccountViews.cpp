/*
 * Shows the state of the player's social account in small interface parts. SocialUserInfoView is
 * filled by its owner, which passes a service to Initialize. ShowAvatar and SocialLoginButton
 * instead subscribe to the log-in and logout events of SocialSettings in OnStart and then refresh
 * themselves.
 */
#include "game/socialnet/screens/AccountViews.h"

#include "engine/base/Text.h"
#include "engine/interface/Label.h"
#include "engine/scene/SceneObject.h"
#include "game/model/IProfile.h"
#include "game/services/avatars/Avatar.h"
#include "game/socialnet/SocialSettings.h"

ENGINE_MEMBERS(SocialUserInfoView, engine::Component) {
    members.Required("avatar", &SocialUserInfoView::avatar);
    members.Required("lblName", &SocialUserInfoView::lblName);
    members.Service(&SocialUserInfoView::profile);
}

void SocialUserInfoView::Initialize(const ISocialService& service) {
    if (!service.IsLoggedIn()) return;
    const VQ::Models::PlayerPtr player = service.Player();
    const std::string name =
        player && player->Social ? player->Social->FirstName + " " + player->Social->LastName : "";
    // Two empty names still leave the joining space, so the text is trimmed before the test. A
    // first name "Ann" with an empty last name gives "Ann ", shown as "Ann". Without any name the
    // avatar is left as it was.
    if (engine::Trim(name).empty())
        return lblName->SetText(SocialSettings::PlatformToName(service.Platform()));
    lblName->SetText(engine::Trim(name));
    avatar->Init(player, profile);
}

ENGINE_MEMBERS(ShowAvatar, engine::Component) {
    members.Required("avatar", &ShowAvatar::avatar);
    members.Service(&ShowAvatar::profile);
}

void ShowAvatar::OnStart() {
    SocialSettings::LoginSucceed.Add(this, &ShowAvatar::Refresh);
    SocialSettings::LogoutSucceed.Add(this, &ShowAvatar::Refresh);
    // The events report only later changes, so the present state is read once here.
    Refresh();
}

// Combines the id and name from the game's profile with the platform and user id of the linked
// account. While nobody is logged in, the avatar keeps what it showed last.
void ShowAvatar::Refresh() {
    const ISocialService* service = SocialSettings::LoggedInService();
    if (!service) return;
    avatar->Init(VQ::Models::Player::Create(profile->ID(), profile->PlayerName(), 0, service->Platform(),
                                            service->Uid(), 0, false, std::nullopt),
                 profile);
}

ENGINE_MEMBERS(SocialLoginButton, engine::Component) {
    members.Required("loginObject", &SocialLoginButton::loginObject);
    members.Required("activationObject", &SocialLoginButton::activationObject);
    members.Service(&SocialLoginButton::profile);
}

void SocialLoginButton::OnStart() {
    // The choice between the two objects is made once, here; Refresh only shows or hides the whole
    // button.
    const bool isRewarded = profile->IsNeededToShowRewardForLinkSocial();
    loginObject->SetActive(!isRewarded);
    activationObject->SetActive(isRewarded);
    SocialSettings::LoginSucceed.Add(this, &SocialLoginButton::Refresh);
    SocialSettings::LogoutSucceed.Add(this, &SocialLoginButton::Refresh);
    subscriptions.Add(EventId::OnLanguageChange, {this, &SocialLoginButton::OnLanguageChange});
    Refresh();
}

void SocialLoginButton::Refresh() {
    GetObject().SetActive(!SocialSettings::IsLoggedIn() && SocialSettings::IsAnyServiceAvailable());
}

ENGINE_MEMBERS(SocialButton, engine::Component) {}

// Subscribes to nothing, so a later log-in or logout doesn't change the object.
void SocialButton::OnCreate() {
    if (SocialSettings::IsLoggedIn()) GetObject().SetActive(false);
}
