#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {
struct Image;
}

/// One social network.
class ISocialService {
public:
    using AuthParams = std::vector<std::pair<std::string, std::string>>;

    virtual ~ISocialService() = default;
    /// Who the player is there: goes with every request to the game server, in this order.
    virtual AuthParams GetAuthParams() const = 0;
    /// The player's id in that network; empty while he isn't logged in.
    virtual std::string Uid() const { return {}; }
    virtual void Logout() = 0;
    /// Posts to the player's wall.
    virtual void Post(std::string_view /*text*/, const engine::Image& /*image*/) {}

    // The defaults are those of a player who is logged in nowhere.
    virtual bool IsLoggedIn() const { return false; }
    /// The user ids of his friends there who play the game.
    virtual std::vector<std::string> GetFriendsAppUsersIds() const { return {}; }
    virtual bool FriendsInvitationsAllowed() const { return false; }
    virtual void InviteFriend() {}
};
