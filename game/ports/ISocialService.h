#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/Delegate.h"
#include "game/model/records/SocialPlatform.h"

class SocialNetworkGroup;
namespace engine {
struct Image;
}
namespace VQ::Models {
struct Player;
}

ENGINE_ENUM(SocialInitializationState, Success = 0, Error = 1)
ENGINE_ENUM(SocialCurrency, Mailik = 0, Ok = 1, Vote = 2, Dollar = 3)

/// One social network. All calls and events are on the main thread.
class ISocialService {
public:
    using AuthParams = std::vector<std::pair<std::string, std::string>>;
    /// Shared and never null: a network may fill the list after returning it.
    using UserIds = std::shared_ptr<const std::vector<std::string>>;
    using Groups = std::vector<std::shared_ptr<SocialNetworkGroup>>;

    virtual ~ISocialService() = default;

    // --- The network
    virtual SocialPlatform Platform() const = 0;
    virtual SocialCurrency Currency() const = 0;
    virtual bool IsInitialized() const = 0;
    engine::Event<ISocialService&, SocialInitializationState> InitializationFinished;

    // --- The account
    virtual bool IsLoggedIn() const = 0;
    /// LoginSucceed or LoginFail follows.
    virtual void Login() = 0;
    /// LogoutSucceed follows.
    virtual void Logout() = 0;
    engine::Event<ISocialService&> LoginSucceed;
    engine::Event<> LoginFail, LogoutSucceed;
    /// The player's id on the network; empty while it is unknown.
    virtual std::string Uid() const = 0;
    /// May contain an access token: never log it or send it to others.
    virtual std::string AvatarUrl() const = 0;
    /// Null until the network has sent the player's name.
    virtual std::shared_ptr<VQ::Models::Player> Player() const = 0;
    /// The form fields that identify the player in every request to the game server.
    virtual AuthParams GetAuthParams() const = 0;

    // --- Friends
    /// The friends who play the game.
    virtual UserIds GetFriendsAppUsersIds() = 0;
    virtual bool FriendsInvitationsAllowed() const = 0;
    virtual void InviteFriend() = 0;

    // --- The wall
    virtual void Post(std::string_view text, const engine::Image& image) = 0;
    virtual void PostNewLevelToWall() = 0;
    /// `achievement` is the name of an AchievementsIds::Id.
    virtual void PostAchievement(std::string_view achievement, std::string_view text) = 0;

    // --- The game's groups
    virtual Groups AllSocialGroups() const = 0;
    /// Whether the link-account page has a special row for them.
    virtual bool CustomLinkAccountPageGroupItemTemplate() const = 0;
    /// GroupJoined or GroupJoinErrorOccured follows, on networks that report it.
    virtual void JoinGroup(const std::string& id) = 0;
    engine::Event<const std::string&> GroupJoined;
    engine::Event<> GroupJoinErrorOccured;
    /// Checks which rewarded actions the player has done on the network, and reports new ones to the game server.
    virtual void UpdateSocialActivity() = 0;

    virtual void ShowPayment(std::string_view itemId) = 0;
};
