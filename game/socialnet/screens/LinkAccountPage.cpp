/*
 * Builds the rows of the account page from the current log-in state. Initialize clears both row
 * containers, then fills one: log-in rows when no service is logged in, otherwise a logout row
 * followed by the groups of that service. It runs at the start, on a language change and when the
 * logout row reports success, so no row is kept across these moments.
 */
#include "game/socialnet/screens/LinkAccountPage.h"

#include "engine/graphics/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/services/Container.h"
#include "game/socialnet/SocialSettings.h"

ENGINE_MEMBERS(LinkAccountPage, engine::Component) {
    members.Required("loginItemTemplate", &LinkAccountPage::loginItemTemplate);
    members.Required("logoutItemTemplate", &LinkAccountPage::logoutItemTemplate);
    members.Required("groupItemTemplate", &LinkAccountPage::groupItemTemplate);
    members.Required("loginContainer", &LinkAccountPage::loginContainer);
    members.Required("loggedOutPart", &LinkAccountPage::loggedOutPart);
    members.Required("loggedInPart", &LinkAccountPage::loggedInPart);
    members.Required("icons", &LinkAccountPage::icons);
    members.Service(&LinkAccountPage::container);
    members.Service(&LinkAccountPage::socialSettings);
}

void LinkAccountPage::OnStart() {
    Initialize();
    subscriptions.Add(EventId::OnLanguageChange, {this, &LinkAccountPage::OnLanguageChange});
}

// Both containers are cleared whichever part is shown next, since the state may have changed since
// the last build; otherwise rows of the former state would remain.
void LinkAccountPage::Initialize() {
    loginContainer->DestroyChildren();
    loggedInPart->DestroyChildren();
    ISocialService* service = SocialSettings::LoggedInService();
    loggedOutPart->SetActive(!service);
    loggedInPart->SetActive(service != nullptr);
    service ? AddAccountItems(*service) : AddLoginItems();
}

// A network has to pass two tests: it is among the available services, and its log-in is offered
// at present.
void LinkAccountPage::AddLoginItems() {
    for (ISocialService* service : socialSettings->AvailableSocialServices()) {
        if (SocialSettings::IsLoginOffered(*service))
            container->Create(loginItemTemplate, loginContainer.Get()).Initialize(*service, IconOf(*service));
    }
}

void LinkAccountPage::AddAccountItems(ISocialService& service) {
    LinkAccountPageLogoutItem& item = container->Create(logoutItemTemplate, loggedInPart.Get());
    item.Initialize(service);
    // The row is new after each rebuild, so the subscription is made anew each time. A logout then
    // brings the page back to the log-in rows.
    item.LogoutSucceed.Add(this, &LinkAccountPage::Initialize);
    for (const auto& group : service.AllSocialGroups())
        container->Create(groupItemTemplate, loggedInPart.Get()).Initialize(group, IconOf(service));
}

// Log-in rows and group rows take their icon from here, so the groups carry the logo of their
// network.
std::shared_ptr<engine::Sprite> LinkAccountPage::IconOf(const ISocialService& service) const {
    return icons->Find(
        SocialSettings::GetSocialNetworkLogo(service.Platform(), SocialNetworkIconType::linkPanel));
}

void LinkAccountPage::OnLanguageChange(EventId, EventInfo*) {
    Initialize();  // the language decides which networks are offered
}
