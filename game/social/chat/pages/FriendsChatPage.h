#pragma once

#include <map>

#include "game/social/chat/pages/ChatPage.h"

/// The friend requests, and one line for each friend. Every response rebuilds it, so its LastId stays 0.
class FriendsChatPage : public ChatPage {
    ENGINE_CLASS(FriendsChatPage)
public:
    using ChatPage::AddChatMessage;
    ChatItemMessage* AddChatMessage(const VQ::Models::Message& message) override;
    void AddRequestToAddAsFriend(const VQ::Models::RequestToAddAsFriend& request);
    /// Begins a rebuild. Lines and requests stay for now: those that are added again unchanged keep their row, so a poll
    /// neither costs a frame nor takes a button from under the player's finger.
    void Clear() override;
    /// Ends the rebuild.
    void DropUnusedRows();

private:
    using Rows = std::map<std::string, engine::Handle<engine::SceneObject>>;  // by everything that they show

    /// Moves the unused row with that key to the top; null when there is none.
    engine::SceneObject* Reuse(const std::string& key);

    Rows rows, unusedRows;
    std::vector<VQ::Models::RequestToAddAsFriend> requests;
    std::shared_ptr<engine::Template> chatMessageFriendsPageTemplate, requestToAddAsFriendTemplate;
};
