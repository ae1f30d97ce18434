/*
 * Empties the page and its last id for another conversation.
 */
#include "game/social/chat/pages/FriendChatPage.h"

ENGINE_MEMBERS(FriendChatPage, ChatPage) {}

void FriendChatPage::Init(VQ::Models::PlayerPtr other) {
    lastId = 0;
    partner = std::move(other);
    Clear();
}
