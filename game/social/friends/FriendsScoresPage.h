#pragma once

#include "game/progression/leaderboards/ScoresPage.h"

class HangarController;
class ISocialSettings;

/// The leaderboard's page of friends, which the FriendsManager fills. Where the social network allows invitations, it ends
/// with an InviteItem.
class FriendsScoresPage : public ScoresPagePlayers {
    ENGINE_CLASS(FriendsScoresPage)
public:
    ScoresItem* Reposition() override;
    void Clear() override;

private:
    std::shared_ptr<engine::Template> inviteTemplate;
    engine::Handle<engine::SceneObject> inviteItem;
    engine::Container* instantiator = nullptr;
    ISocialSettings* socialSettings = nullptr;
};

/// The row that invites friends from the player's social network, for a tank of fuel.
class InviteItem : public engine::Component {
    ENGINE_CLASS(InviteItem)
public:
    /// Without a log-in it opens the window for that.
    void InviteClicked();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void LastFriendInviteChanged();

    engine::Handle<engine::Label> bonusValue;
    std::vector<engine::Handle<engine::SceneObject>> bonusObjects;
    IProfile* profile = nullptr;
    ISocialSettings* socialSettings = nullptr;
    HangarController* hangarController = nullptr;
};
