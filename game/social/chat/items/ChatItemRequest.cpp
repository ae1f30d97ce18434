/*
 * Sends the player's answer to a friend request or a clan request and removes the row on success.
 * Both kinds build their success callback with ConfirmAndRemove. The friend variant goes through
 * FriendsManager and blocks a second answer with a flag, while the clan variant builds its own
 * form request and shows a message when that fails.
 */
#include "game/social/chat/items/ChatItemRequest.h"

#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "game/server/IManager.h"
#include "game/social/friends/FriendsManager.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/IMessageBox.h"

namespace {

/// What follows a successful answer. A poll may have replaced the row by then.
std::function<void()> ConfirmAndRemove(ChatItem& row, IMessageBox& messageBox, const char* key,
                                       const std::string& nickName) {
    // The text is looked up now, in the language at the time of the press. The message box is held
    // by reference and has to outlive the request.
    return [row = engine::Handle(&row), &messageBox, text = Localizer::GetText(key, nickName)] {
        messageBox.Show(IMessageBox::Type::Info, text);
        if (row) row->GetObject().Destroy();
    };
}

}  // namespace

ENGINE_MEMBERS(ChatItemRequestToAddAsFriend, ChatItem) {
    members.Operation("OnAcceptFriendshipRequest", &ChatItemRequestToAddAsFriend::OnAcceptFriendshipRequest);
    members.Operation("OnDeclineFriendshipRequest",
                      &ChatItemRequestToAddAsFriend::OnDeclineFriendshipRequest);
    members.Service(&ChatItemRequestToAddAsFriend::messageBox);
}

void ChatItemRequestToAddAsFriend::Answer(bool isAccepted) {
    // The exchange sets the flag and returns its old value, so a second press during a transfer
    // stops here. Without a player the flag stays untouched, because the first test already
    // decides.
    if (!player || std::exchange(networkTransferInProgress, true)) return;
    const char* key = isAccepted ? "ChatAcceptedRequestToAddAsFriend" : "ChatDeclinedRequestToAddAsFriend";
    const auto send =
        isAccepted ? FriendsManager::AcceptFriendshipRequest : FriendsManager::DeclineFriendshipRequest;
    // Only the last callback clears the flag and so lets the row send another answer. It goes
    // through a handle because the row may be gone by then.
    send(player->Id, ConfirmAndRemove(*this, *messageBox, key, player->NickName),
         [self = engine::Handle(this)] {
             if (self) self->networkTransferInProgress = false;
         });
}

ENGINE_MEMBERS(ChatItemRequestToJoinClan, ChatItem) {
    members.Operation("OnApproveClanRequest", &ChatItemRequestToJoinClan::OnApproveClanRequest);
    members.Operation("OnRejectClanRequest", &ChatItemRequestToJoinClan::OnRejectClanRequest);
    members.Service(&ChatItemRequestToJoinClan::http);
    members.Service(&ChatItemRequestToJoinClan::messageBox);
}

void ChatItemRequestToJoinClan::Init(const VQ::Models::RequestToJoinClan& request, const IProfile& profile) {
    // Answer reads the nickname from the player that this call stores.
    Init(request.Applicant, &profile);
    requestId = request.Id;
    GetObject().SetAsFirstChild();
}

void ChatItemRequestToJoinClan::Answer(std::string_view path, const char* successKey) {
    auto request = http->CreateRequest(path);
    request->Form().Add("requestId", std::to_string(requestId));
    // The failure callback captures the services and the nickname but not the row, so it still
    // works when the row no longer exists.
    http->StartAsyncRequest(
        request,
        [confirm = ConfirmAndRemove(*this, *messageBox, successKey, player->NickName)](Http::IResponse&) {
            confirm();
        },
        [http = http, messageBox = messageBox, nickName = player->NickName](Http::IResponse& response) {
            engine::LogError("Can't reject request to join clan. Error: {0}", response.ErrorText());
            // This error is shown as a withdrawn request, and other errors get the text for their
            // code. The row stays in both cases.
            const bool isWithdrawn = response.ServerError() == Http::Error::InternalInvalidParameters;
            messageBox->Show(IMessageBox::Type::Info,
                             isWithdrawn ? Localizer::GetText("ChatRequestWithdrawn", nickName)
                                         : http->LocalizeServerErrCode(response.ServerError()));
        });
}
