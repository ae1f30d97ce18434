/*
 * Adds requests to join and an invitation to the clan's chat page. The map of request rows keeps
 * an id even after its row has gone, which stops AddRequestToJoinClan from showing it again.
 * KeepRequests forgets the ids that are no longer current.
 */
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
    // The base has a guard of its own, but without this one repeated calls could add more
    // invitations.
    if (isInit) return;
    ChatPage::Init();
    if (profile->CanJoinClan()) AddRow(*joinClanMessageTemplate);
}

void ClanChatPage::Reset() {
    Clear();
    requestRows.clear();
    roomModel = nullptr;
    lastId = 0;
    // Init returns at once while this is true.
    isInit = false;
    Init();
}

void ClanChatPage::AddRequestToJoinClan(const VQ::Models::RequestToJoinClan& request) {
    if (!IsReady() || requestRows.contains(request.Id)) return;
    engine::SceneObject& row = AddRow(*requestToJoinClanTemplate);
    row.Get<ChatItemRequestToJoinClan>()->Init(request, *profile);
    requestRows[request.Id] = &row;
}

void ClanChatPage::KeepRequests(const std::vector<VQ::Models::RequestToJoinClan>& current) {
    std::erase_if(requestRows, [&](const auto& entry) {
        const auto& [id, row] = entry;
        const bool isWithdrawn = std::ranges::count(current, id, &VQ::Models::RequestToJoinClan::Id) == 0;
        // The handle is empty if an answer has already removed the row.
        if (isWithdrawn && row) row->Destroy();
        return isWithdrawn;
    });
}
