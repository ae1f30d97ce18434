#pragma once

#include "game/social/chat/pages/ChatPage.h"

/// The friend requests, and one line for each friend. Every response rebuilds it, so its LastId stays 0.
class FriendsChatPage : public ChatPage {
    ENGINE_CLASS(FriendsChatPage)
public:
    using ChatPage::AddChatMessage;
    ChatItemMessage* AddChatMessage(const VQ::Models::Message& message) override;
    void AddRequestToAddAsFriend(const VQ::Models::RequestToAddAsFriend& request);
    void Clear() override;

private:
    std::vector<VQ::Models::RequestToAddAsFriend> requests;
    std::shared_ptr<engine::Template> chatMessageFriendsPageTemplate, requestToAddAsFriendTemplate;
};
