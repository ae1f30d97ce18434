#pragma once

#include "game/social/chat/pages/ChatPage.h"

/// The conversation with one friend.
class FriendChatPage : public ChatPage {
    ENGINE_CLASS(FriendChatPage)
public:
    using ChatPage::Init;
    /// Empties the page for the conversation with that friend.
    void Init(VQ::Models::PlayerPtr other);
    /// Null before the first conversation.
    const VQ::Models::PlayerPtr& Friend() const { return partner; }

private:
    VQ::Models::PlayerPtr partner;
};
