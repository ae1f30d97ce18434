/*
 * Fills a chat row with its author's data and turns presses into calls to the menu or the
 * controller. Init has to come first, since both handlers pass on the player that it stores. The
 * clan invitation replaces the press handler with one that opens the clans web page.
 */
#include "game/social/chat/items/ChatItem.h"

#include "engine/interface/Label.h"
#include "engine/interface/UIRect.h"
#include "game/services/avatars/Avatar.h"
#include "game/social/chat/ChatController.h"
#include "game/social/chat/ChatMenuBehaviour.h"
#include "game/social/clans/ClansManager.h"

ENGINE_MEMBERS(ChatItem, engine::Component) {
    members.Field("nameLabel", &ChatItem::nameLabel);
    members.Field("lblUserLevel", &ChatItem::lblUserLevel);
    members.Field("avatar", &ChatItem::avatar);
    members.Operation("OnClick", &ChatItem::OnClick);
    members.Operation("OpenFriendChat", &ChatItem::OpenFriendChat);
}

void ChatItem::Init(VQ::Models::PlayerPtr plr, const IProfile* profile) {
    // The parameter is moved from here, so the lines below read the member.
    player = std::move(plr);
    nameLabel->SetText(player->NickName);
    avatar->Init(player, profile);
    lblUserLevel->SetText(std::to_string(player->Level()));
}

void ChatItem::OnClick() {
    // Without a menu the press does nothing.
    if (ChatMenuBehaviour::Instance)
        ChatMenuBehaviour::Instance->ShowContextMenu(engine::UIRect::Of(*this), player);
}

void ChatItem::OpenFriendChat() {
    if (ChatController::Instance) ChatController::Instance->OpenChatWithFriend(player);
}

ENGINE_MEMBERS(ChatItemJoinClanMessage, ChatItem) {
    members.Service(&ChatItemJoinClanMessage::clansManager);
}

void ChatItemJoinClanMessage::OnClick() {
    clansManager->OpenClansWebPage();
}
