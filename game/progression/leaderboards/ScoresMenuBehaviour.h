// The context menus of leaderboard rows.
#pragma once

#include "game/model/records/Player.h"
#include "game/progression/leaderboards/MenuBehaviour.h"

class ClansManager;
class IMessageBox;
namespace Http {
class IManager;
}

// Lets a page hold either menu through one handle. The pages cast it down to the kind that their
// rows need.
class ScoresMenuBehaviour : public MenuBehaviour {
    ENGINE_CLASS(ScoresMenuBehaviour)
};

class ScoresMenuBehaviourPlayer : public ScoresMenuBehaviour {
    ENGINE_CLASS(ScoresMenuBehaviourPlayer)
public:
    void ShowContextMenu(const engine::UIRect& target, VQ::Models::PlayerPtr playerClickedOn);
    void OnShowPlayerInfoClick();
    void OnAddToFriends();
    void OnRemoveFromFriends();
    // Serves both friend buttons: true adds the stored player, false removes him.
    void OnAddRemoveToFriendsClick(bool add) { add ? OnAddToFriends() : OnRemoveFromFriends(); }

private:
    engine::Handle<engine::SceneObject> addToFriends, removeFromFriends;
    // Set by ShowContextMenu. The click handlers dereference it without a check, so they rely on
    // that call.
    VQ::Models::PlayerPtr player;
};

class ScoresMenuBehaviourClan : public ScoresMenuBehaviour {
    ENGINE_CLASS(ScoresMenuBehaviourClan)
public:
    void ShowContextMenu(const engine::UIRect& target, const VQ::Models::Clan& clan);
    void ShowClanInfo();
    void OnClanApplyToJoin();

private:
    engine::Handle<engine::SceneObject> joinClan;
    // A copy, so the menu does not depend on how long the row's own clan lives.
    VQ::Models::Clan scoresClan;
    ClansManager* clansManager = nullptr;
    Http::IManager* http = nullptr;
    IMessageBox* messageBox = nullptr;
};
