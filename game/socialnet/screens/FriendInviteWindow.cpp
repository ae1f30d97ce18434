/*
 * Lists VK friends and sends them invitations to the game. Fill creates one FriendToInvite row for
 * each friend that VkMobile returns, and Init gives the row its friend. A press starts the Invite
 * routine, which sends the request and passes the answer to OnResponse, where the row is marked as
 * invited or the player is told why it failed.
 */
#include "game/socialnet/screens/FriendInviteWindow.h"

#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/scene/SceneObject.h"
#include "engine/services/Container.h"
#include "game/model/IProfile.h"
#include "game/services/avatars/Avatar.h"
#include "game/socialnet/SocialSettings.h"
#include "game/socialnet/vk/VkRequest.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/IMessageBox.h"

namespace {

// Error codes of the VK API
constexpr int kFloodControl = 9, kAccessDenied = 15;

}  // namespace

ENGINE_MEMBERS(FriendToInvite, engine::Component) {
    members.Required("lblName", &FriendToInvite::lblName);
    members.Required("avatar", &FriendToInvite::avatar);
    members.Required("btnInvite", &FriendToInvite::btnInvite);
    members.Required("lblInvited", &FriendToInvite::lblInvited);
    members.Operation("OnInviteClick", &FriendToInvite::OnInviteClick);
    members.Service(&FriendToInvite::profile);
    members.Service(&FriendToInvite::messageBox);
}

// Must run before the button can be used, since Invite addresses the request by the friendId
// stored here.
void FriendToInvite::Init(const VkUser& vkuser) {
    friendId = vkuser.Id;
    avatar->Init(VQ::Models::Player::Create(SocialPlatform::Vkontakte, vkuser.Id, vkuser.FirstName,
                                            vkuser.LastName, vkuser.AvatarUrl),
                 profile);
    lblName->SetText(vkuser.FirstName + " " + vkuser.LastName);
}

void FriendToInvite::OnInviteClick() {
    StartRoutine(Invite());
}

// The button is blocked while the request runs, so that a second press can't send another
// invitation. It is unblocked after any outcome; after a success this has no visible effect,
// because OnResponse has already deactivated the button's object.
engine::Routine FriendToInvite::Invite() {
    btnInvite->SetInteractable(false);
    const Vkontakte::VkRequest request = Vkontakte::Invitation(friendId);
    co_await request.Start([this](const std::string& response) { OnResponse(response); });
    btnInvite->SetInteractable(true);
}

// No error code means success, and only then is the bonus claimed. An empty optional equals no
// number, so neither message below appears after a success. Codes other than these two give no
// message, and the button simply works again.
void FriendToInvite::OnResponse(const std::string& response) {
    const std::optional<int> error = Vkontakte::ReadInvitationResponse(response);
    if (!error) {
        btnInvite->GetObject().SetActive(false);
        lblInvited->SetActive(true);
        SocialSettings::ClaimInviteBonus(AnalyticsEnums::Action::GotViaVKAndroidInvitation);
    }
    if (error == kFloodControl)
        messageBox->Show(IMessageBox::Type::Info, Localizer::GetText("vkFloodControl"));
    if (error == kAccessDenied)
        messageBox->Show(IMessageBox::Type::Info, Localizer::GetText("vkInviteDisallowed"));
}

ENGINE_MEMBERS(FriendInviteWindow, engine::Component) {
    members.Required("friendTemplate", &FriendInviteWindow::friendTemplate);
    members.Required("container", &FriendInviteWindow::container);
    members.Required("lblEmpty", &FriendInviteWindow::lblEmpty);
    members.Operation("Fill", &FriendInviteWindow::Fill);
    members.Service(&FriendInviteWindow::instantiator);
}

// Old rows go first, so that filling again doesn't list a friend twice. With no friends the loop
// adds nothing and only the empty label is seen.
void FriendInviteWindow::Fill() {
    container->DestroyChildren();
    lblEmpty->SetActive(VkMobile::FriendsToInvite().empty());
    for (const VkUser& user : VkMobile::FriendsToInvite())
        instantiator->Create(friendTemplate, container.Get()).Init(user);
}
