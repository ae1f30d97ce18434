#pragma once

#include <set>

#include "game/app/Dispatcher.h"
#include "game/model/records/Player.h"
#include "game/progression/leaderboards/MenuBehaviour.h"

class IMessageBox;
namespace Http {
class IManager;
}

/// The context menu for the author of a chat row: reply, information, friendship and moderation.
class ChatMenuBehaviour : public MenuBehaviour {
    ENGINE_CLASS(ChatMenuBehaviour)
public:
    inline static engine::Handle<ChatMenuBehaviour> Instance;

    void ShowContextMenu(const engine::UIRect& target, VQ::Models::PlayerPtr playerClickedOn);

    void OnSendMessageClick();
    void OnAddRemoveToFriendsClick(bool add);
    void OnShowPlayerInfoClick();
    void OnChatBanClick();
    void OnChatComplainClick();
    void OnChatBlacklistClick();

protected:
    void OnCreate() override;

private:
    void UpdateLabels(EventId = {}, EventInfo* = nullptr);
    void HandleItemsVisible();
    /// Asks the player, posts on Yes, and on success runs the callback and shows the text of `doneKey`.
    void Moderate(const char* questionKey, const char* path, const char* doneKey,
                  std::function<void()> onSuccess = {});

    engine::Handle<engine::SceneObject> addToFriends, removeFromFriends, chatBan, chatComplaint, blacklist;
    VQ::Models::PlayerPtr chatPlayer;
    std::set<int> blacklistedPlayerIds;  // through this menu
    Http::IManager* http = nullptr;
    IMessageBox* messageBox = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
