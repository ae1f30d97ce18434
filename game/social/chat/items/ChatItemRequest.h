// The rows with which the player accepts or declines a request. A row goes once the server has taken the answer.
#pragma once

#include "game/social/chat/items/ChatItem.h"
#include "game/social/records/Message.h"

class IMessageBox;
namespace Http {
class IManager;
}

class ChatItemRequestToAddAsFriend : public ChatItem {
    ENGINE_CLASS(ChatItemRequestToAddAsFriend)
public:
    using ChatItem::Init;
    void Init(const VQ::Models::RequestToAddAsFriend& request, const IProfile& profile) {
        Init(request.Sender, &profile);
    }
    void OnAcceptFriendshipRequest() { Answer(true); }
    void OnDeclineFriendshipRequest() { Answer(false); }

private:
    void Answer(bool isAccepted);

    bool networkTransferInProgress = false;
    IMessageBox* messageBox = nullptr;
};

class ChatItemRequestToJoinClan : public ChatItem {
    ENGINE_CLASS(ChatItemRequestToJoinClan)
public:
    using ChatItem::Init;
    /// Also moves the row to the top of its page.
    void Init(const VQ::Models::RequestToJoinClan& request, const IProfile& profile);
    void OnApproveClanRequest() { Answer("/player/approveClanRequest", "ChatApprovedRequestToJoinClan"); }
    void OnRejectClanRequest() { Answer("/player/rejectClanRequest", "ChatRejectedRequestToJoinClan"); }

private:
    void Answer(std::string_view path, const char* successKey);

    int requestId = 0;
    Http::IManager* http = nullptr;
    IMessageBox* messageBox = nullptr;
};
