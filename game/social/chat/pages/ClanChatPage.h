#pragma once

#include <map>

#include "game/social/chat/pages/ChatPage.h"

/// The clan's messages and, for its commander, the requests to join. A player without a clan gets an invitation.
class ClanChatPage : public ChatPage {
    ENGINE_CLASS(ClanChatPage)
public:
    void Init() override;
    /// Starts over, for another clan or for none.
    void Reset();
    /// Each request is shown once, also after it was answered.
    void AddRequestToJoinClan(const VQ::Models::RequestToJoinClan& request);
    /// Removes the rows of all other requests, which were withdrawn.
    void KeepRequests(const std::vector<VQ::Models::RequestToJoinClan>& current);

private:
    std::shared_ptr<engine::Template> requestToJoinClanTemplate, joinClanMessageTemplate;
    std::map<int, engine::Handle<engine::SceneObject>> requestRows;  // by the request's id
};
