#pragma once

#include <string_view>

namespace VQ::Models {
struct Player;
}

class IFriendsManager {
public:
    virtual ~IFriendsManager() = default;
    virtual bool CanShowAddToFriendsButton(int playerId) const = 0;
    /// Asks the player for his friendship, and confirms that to the own player once the game server has accepted it.
    virtual void RequestFriendship(const VQ::Models::Player& player) = 0;
    /// The confirmation alone.
    virtual void ConfirmRequest(std::string_view nickName) const = 0;
};
