// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Keeps the player's friends.
class FriendsManager : public engine::Component {
    ENGINE_CLASS(FriendsManager)
public:
    /// Refreshes the list when its interval has passed, or at once.
    static void UpdateFriends() {}
    static void ForceUpdateFriends() {}
    static constexpr int friendsUpdateInterval = 300;  // seconds

    bool CanShowAddToFriendsButton(int /*playerId*/) const { return false; }
    static void AddToFriends(int /*playerId*/, std::string_view /*nickName*/) {}
};
