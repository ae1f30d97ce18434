/*
 * Implements the whole service interface for the state of not being logged in. Queries answer with
 * empty or undefined values, and actions do nothing and raise no event. Code that holds a service
 * can therefore call it without a null check, and a derived network overrides only what it offers.
 */
#pragma once

#include "game/ports/ISocialService.h"

/// The null object: the service of a player who is logged in nowhere. Networks derive from it and override what they
/// support.
class SocialService : public ISocialService {
public:
    SocialPlatform Platform() const override { return SocialPlatform::Undefined; }
    SocialCurrency Currency() const override { return SocialCurrency::Mailik; }
    bool IsInitialized() const override { return false; }

    bool IsLoggedIn() const override { return false; }
    // No LoginSucceed follows from here, so a caller must not wait for one.
    void Login() override {}
    void Logout() override {}
    std::string Uid() const override { return {}; }
    std::string AvatarUrl() const override { return {}; }
    // Null, unlike the other answers, so callers have to check it.
    std::shared_ptr<VQ::Models::Player> Player() const override { return {}; }
    AuthParams GetAuthParams() const override { return {}; }

    // An empty list rather than null, so it can be iterated at once.
    UserIds GetFriendsAppUsersIds() override { return ShareIds({}); }
    // A network that forbids invitations has to override this.
    bool FriendsInvitationsAllowed() const override { return true; }
    void InviteFriend() override {}

    void Post(std::string_view, const engine::Image&) override {}
    void PostNewLevelToWall() override {}
    void PostAchievement(std::string_view, std::string_view) override {}

    Groups AllSocialGroups() const override { return {}; }
    bool CustomLinkAccountPageGroupItemTemplate() const override { return false; }
    void JoinGroup(const std::string&) override {}
    void UpdateSocialActivity() override {}

    void ShowPayment(std::string_view) override {}

protected:
    // Moves the ids into a shared list, the form in which the interface hands them out.
    static UserIds ShareIds(std::vector<std::string> ids) {
        return std::make_shared<std::vector<std::string>>(std::move(ids));
    }
};
