#include "game/social/chat/pages/ClanChatPage.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "game/model/IProfile.h"
#include "game/social/chat/items/ChatItemRequest.h"

ENGINE_MEMBERS(ClanChatPage, ChatPage) {
    members.Required("requestToJoinClanTemplate", &ClanChatPage::requestToJoinClanTemplate);
    members.Required("joinClanMessageTemplate", &ClanChatPage::joinClanMessageTemplate);
}

void ClanChatPage::Init() {
    if (isInit) return;
    ChatPage::Init();
    if (profile->CanJoinClan()) AddRow(*joinClanMessageTemplate);
}

void ClanChatPage::Reset() {
    Clear();
    requests.clear();
    roomModel = nullptr;
    lastId = 0;
    isInit = false;
    Init();
}

void ClanChatPage::AddRequestToJoinClan(const VQ::Models::RequestToJoinClan& request) {
    if (!IsReady() || std::ranges::count(requests, request) > 0) return;
    AddRow(*requestToJoinClanTemplate).Get<ChatItemRequestToJoinClan>()->Init(request, *profile);
    requests.push_back(request);
}
