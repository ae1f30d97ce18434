/*
 * Runs the three kinds of rows on the account page: log-in, logout and group. Each Initialize
 * stores its service or group, subscribes to the outcome and calls Refresh, which derives what is
 * visible from the current state. Clicks only start an action; the rows change when the matching
 * event arrives. The log-in row also keeps a flag for its pending request, which decides who may
 * remove the waiting indicator.
 */
#include "game/socialnet/screens/LinkAccountPageItems.h"

#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "engine/scene/SceneObject.h"
#include "game/app/HelpTools.h"
#include "game/socialnet/Networks.h"
#include "game/socialnet/SocialSettings.h"
#include "game/socialnet/screens/AccountViews.h"
#include "game/ui/localization/Localizer.h"

// --- Logging in

ENGINE_MEMBERS(LinkAccountPageLoginItem, engine::Component) {
    members.Required("icon", &LinkAccountPageLoginItem::icon);
    members.Required("lblName", &LinkAccountPageLoginItem::lblName);
    members.Operation("OnLoginClick", &LinkAccountPageLoginItem::OnLoginClick);
    members.Service(&LinkAccountPageLoginItem::splashScreen);
}

void LinkAccountPageLoginItem::Initialize(ISocialService& offered, std::shared_ptr<engine::Sprite> sprite) {
    service = &offered;
    GetObject().SetName(std::string(engine::NameOf(service->Platform())));
    service->LoginSucceed.Add(this, &LinkAccountPageLoginItem::OnLoginSucceed);
    service->LoginFail.Add(this, &LinkAccountPageLoginItem::EndRequest);
    icon->SetSprite(std::move(sprite));
    lblName->SetText(SocialSettings::PlatformToName(service->Platform()));
    Refresh();
}

// A row stays visible after its own log-in succeeds, even if the log-in is no longer offered then.
void LinkAccountPageLoginItem::Refresh() {
    GetObject().SetActive(SocialSettings::IsLoginOffered(*service) || service->IsLoggedIn());
}

// The exchange sets the flag and returns its old value, so a second press during a request does
// nothing. Flag, indicator and timeout are set before Login, so that an outcome reported during
// that call already finds a request to end.
void LinkAccountPageLoginItem::OnLoginClick() {
    if (std::exchange(loginRequestSended, true)) return;
    splashScreen->ShowWaitingIndicator(true);
    // Unlike a routine, a delayed call also runs when the window has closed meanwhile.
    CallLater({this, &LinkAccountPageLoginItem::EndRequest}, Networks::kMaxBlockingSeconds);
    service->Login();
}

void LinkAccountPageLoginItem::OnLoginSucceed(ISocialService&) {
    Refresh();
    EndRequest();
    LoginSucceed();
}

// Success, failure, timeout and destruction all end here, and only the first one acts. For
// example, a success turns the flag from true to false and hides the indicator; the later call
// from OnDestroy reads false and returns. A row without a request thus never hides an indicator
// that another one has shown.
void LinkAccountPageLoginItem::EndRequest() {
    if (!std::exchange(loginRequestSended, false)) return;
    if (splashScreen) splashScreen->ShowWaitingIndicator(false);
    // A timeout left over from this request would otherwise cut short the next one.
    CancelCall({this, &LinkAccountPageLoginItem::EndRequest});
}

// --- Logging out

ENGINE_MEMBERS(LinkAccountPageLogoutItem, engine::Component) {
    members.Required("loggedInObject", &LinkAccountPageLogoutItem::loggedInObject);
    members.Required("userInfo", &LinkAccountPageLogoutItem::userInfo);
    members.Operation("OnLogoutClick", &LinkAccountPageLogoutItem::OnLogoutClick);
    members.Service(&LinkAccountPageLogoutItem::splashScreen);
    members.Service(&LinkAccountPageLogoutItem::messageBox);
}

void LinkAccountPageLogoutItem::Initialize(ISocialService& linked) {
    service = &linked;
    service->LogoutSucceed.Add(this, &LinkAccountPageLogoutItem::OnLogoutSucceed);
    Refresh();
}

void LinkAccountPageLogoutItem::Refresh() {
    loggedInObject->SetActive(service->IsLoggedIn());
    // This changes nothing after a logout, as the view ignores a service that isn't logged in.
    userInfo->Initialize(*service);
}

void LinkAccountPageLogoutItem::OnLogoutClick() {
    messageBox->Show(IMessageBox::Type::Question, Localizer::GetText("lblLogoutConfirmText"),
                     [self = engine::Handle(this)](IMessageBox::Answer answer) {
                         // The answer may come after the row is gone, so the lambda holds a handle
                         // and tests it instead of capturing a bare pointer.
                         if (self && answer == IMessageBox::Answer::Yes) self->service->Logout();
                     });
}

void LinkAccountPageLogoutItem::OnLogoutSucceed() {
    Refresh();
    splashScreen->ShowWaitingIndicator(false);
    // Comes last because the page responds by destroying its rows, this one included.
    LogoutSucceed();
}

// --- Groups

ENGINE_MEMBERS(LinkAccountPageGroupItem, engine::Component) {
    members.Required("btnJoin", &LinkAccountPageGroupItem::btnJoin);
    members.Required("btnLink", &LinkAccountPageGroupItem::btnLink);
    members.Required("lblName", &LinkAccountPageGroupItem::lblName);
    members.Required("icon", &LinkAccountPageGroupItem::icon);
    members.Operation("OnJoinClick", &LinkAccountPageGroupItem::OnJoinClick);
    members.Operation("OnLinkClick", &LinkAccountPageGroupItem::OnLinkClick);
    members.Service(&LinkAccountPageGroupItem::messageBox);
}

void LinkAccountPageGroupItem::Initialize(std::shared_ptr<SocialNetworkGroup> shown,
                                          std::shared_ptr<engine::Sprite> sprite) {
    group = std::move(shown);
    group->Joined.Add(this, &LinkAccountPageGroupItem::OnJoined);
    lblName->SetText(group->Info.Name);
    icon->SetSprite(std::move(sprite));
    Refresh();
}

// Exactly one of the two buttons is active. The Joined event leads back here and swaps them.
void LinkAccountPageGroupItem::Refresh() {
    btnJoin->SetActive(!group->IsMember());
    btnLink->SetActive(group->IsMember());
}

void LinkAccountPageGroupItem::OnLinkClick() {
    HelpTools::OpenURL(group->Info.Url);
}
