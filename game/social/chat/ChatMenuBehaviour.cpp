/*
 * Decides which items the context menu offers for a clicked player and carries out the chosen one.
 * ShowContextMenu stores that player in chatPlayer, and every click handler reads it, so the menu
 * has to be shown before a handler runs. Banning, complaining and blacklisting share Moderate,
 * which asks first and posts only after a Yes. Its callbacks run later, so they work on copies
 * taken at the click instead of on chatPlayer.
 */
#include "game/social/chat/ChatMenuBehaviour.h"

#include "engine/scene/SceneObject.h"
#include "game/app/Clock.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/server/ShowError.h"
#include "game/social/chat/ChatController.h"
#include "game/social/chat/pages/ChatPage.h"
#include "game/social/friends/FriendsManager.h"
#include "game/social/friends/PlayerInfo.h"
#include "game/ui/localization/LabelLocalizationAgent.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/IMessageBox.h"

namespace {

constexpr int kOrdinaryPlayer = 0, kModerator = 1;  // privileges

// Read from GameData at each call, for the menu's label as well as for the text after a ban.
std::string BanDuration() {
    return Clock::GetTimerString(GameData::chatModeratorAvailableBanTime, true);
}

}  // namespace

ENGINE_MEMBERS(ChatMenuBehaviour, MenuBehaviour) {
    members.Required("addToFriends", &ChatMenuBehaviour::addToFriends);
    members.Required("removeFromFriends", &ChatMenuBehaviour::removeFromFriends);
    members.Required("chatBan", &ChatMenuBehaviour::chatBan);
    members.Required("chatComplaint", &ChatMenuBehaviour::chatComplaint);
    members.Required("blacklist", &ChatMenuBehaviour::blacklist);
    members.Operation("OnSendMessageClick", &ChatMenuBehaviour::OnSendMessageClick);
    members.Operation("OnAddRemoveToFriendsClick", &ChatMenuBehaviour::OnAddRemoveToFriendsClick);
    members.Operation("OnShowPlayerInfoClick", &ChatMenuBehaviour::OnShowPlayerInfoClick);
    members.Operation("OnChatBanClick", &ChatMenuBehaviour::OnChatBanClick);
    members.Operation("OnChatComplainClick", &ChatMenuBehaviour::OnChatComplainClick);
    members.Operation("OnChatBlacklistClick", &ChatMenuBehaviour::OnChatBlacklistClick);
    members.Service(&ChatMenuBehaviour::http);
    members.Service(&ChatMenuBehaviour::messageBox);
}

void ChatMenuBehaviour::OnCreate() {
    MenuBehaviour::OnCreate();
    Instance = this;
    // The event below reports only later changes, so the first text has to be set here.
    UpdateLabels();
    subscriptions.Add(EventId::OnLanguageChange, {this, &ChatMenuBehaviour::UpdateLabels});
}

void ChatMenuBehaviour::UpdateLabels(EventId, EventInfo*) {
    // The duration goes in as finished text, so it has to be formatted anew when the language
    // changes.
    chatBan->GetInChildren<LabelLocalizationAgent>(true)->SetParameter(BanDuration());
}

void ChatMenuBehaviour::ShowContextMenu(const engine::UIRect& target, VQ::Models::PlayerPtr playerClickedOn) {
    // Stored first, because HandleItemsVisible reads it. The player must not be null, as its id is
    // used without a check.
    chatPlayer = std::move(playerClickedOn);
    HandleItemsVisible();
    ShowAt(target);
}

void ChatMenuBehaviour::HandleItemsVisible() {
    const ChatPage* page = ChatController::Instance->CurrentChatPage();
    if (page && page->room == VQ::Models::ChatRoom::Clan) {
        chatBan->SetActive(false);
        chatComplaint->SetActive(false);
    }
    const int target = chatPlayer->Id;
    // False on the player's own rows, where the blacklist item is therefore hidden.
    const bool isOther = target != profile->ID();
    // The minimum level is included: with a minimum of 5, level 5 may complain and level 4 may
    // not.
    const bool canComplain =
        GameData::chatIsComplaintsEnabled && profile->Level() >= GameData::chatMinComplainLevel;
    if (const int privilege = profile->PlayerPrivilege();
        privilege == kOrdinaryPlayer || privilege == kModerator) {
        // Of these two privileges only the moderator gets the ban item, while the complaint item
        // follows the same condition for both.
        chatBan->SetActive(isOther && privilege == kModerator);
        chatComplaint->SetActive(isOther && canComplain);
    }
    // The set starts empty with each menu and grows only when the server has accepted an entry, so
    // the item is gone the next time the menu opens for that player.
    blacklist->SetActive(isOther && !blacklistedPlayerIds.contains(target));
    addToFriends->SetActive(friendsManager->CanShowAddToFriendsButton(target));
    removeFromFriends->SetActive(friendsManager->CanShowRemoveFromFriendsButton(target));
}

void ChatMenuBehaviour::OnSendMessageClick() {
    // Only the nickname is handed over; nothing is sent to the server here.
    ChatController::Instance->InsertNickName(chatPlayer->NickName);
}

void ChatMenuBehaviour::OnAddRemoveToFriendsClick(bool add) {
    // Adding needs the whole player record, removing only the id. Neither asks for confirmation
    // here.
    add ? FriendsManager::AddToFriends(*chatPlayer) : FriendsManager::RemoveFromFriends(chatPlayer->Id);
}

void ChatMenuBehaviour::OnShowPlayerInfoClick() {
    PlayerInfo::Instance->Show(chatPlayer->Id, chatPlayer->NickName);
}

void ChatMenuBehaviour::OnChatBanClick() {
    Moderate("lblChatBanConfirmation", "/player/chatBan", "lblChatBanned");
}

void ChatMenuBehaviour::OnChatComplainClick() {
    Moderate("lblChatComplaintConfirmation", "/player/chatComplaint", "lblChatComplaintSubmitted");
}

// The id is copied at the click, since chatPlayer may be somebody else when the server answers.
// The handle is checked because the menu may have been destroyed by then.
void ChatMenuBehaviour::OnChatBlacklistClick() {
    Moderate("lblChatBlacklistConfirmation", "/chat/blacklist/add", "lblChatBlacklisted",
             [self = engine::Handle(this), id = chatPlayer->Id] {
                 if (self) self->blacklistedPlayerIds.insert(id);
             });
}

// The services outlive the menu, which may be open for somebody else, or gone, when the callbacks run.
void ChatMenuBehaviour::Moderate(const char* questionKey, const char* path, const char* doneKey,
                                 std::function<void()> onSuccess) {
    // The closing text is composed now, while chatPlayer is still the player in question. It is
    // given both the nickname and the ban duration, whichever action was chosen.
    const auto confirm =
        [messageBox = messageBox, onSuccess,
         text = Localizer::GetText(doneKey, chatPlayer->NickName, BanDuration())](Http::IResponse&) {
            // Runs before the message is shown, and only on this path, so a failed request leaves
            // the blacklist set unchanged.
            if (onSuccess) onSuccess();
            messageBox->Show(IMessageBox::Type::Info, text);
        };
    const auto explain = [messageBox = messageBox, http = http](Http::IResponse& response) {
        Http::ShowError(response, *http, *messageBox);
    };
    // The answer arrives in a callback, so everything it needs is captured by value. Of the path
    // only the pointer is copied, so it must outlive the question, as the callers' string literals
    // do.
    messageBox->Show(IMessageBox::Type::Question, Localizer::GetText(questionKey, chatPlayer->NickName),
                     [http = http, path, id = chatPlayer->Id, confirm, explain](IMessageBox::Answer answer) {
                         // Any other answer ends the matter without a request.
                         if (answer != IMessageBox::Answer::Yes) return;
                         auto request = http->CreateRequest(path);
                         // The id is the only form field; the ban duration in the texts is not
                         // posted.
                         request->Form().Add("playerId", std::to_string(id));
                         http->StartAsyncRequest(request, confirm, explain);
                     });
}
