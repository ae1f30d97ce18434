/*
 * Holds what is known of the player's account (his own data, friends, groups and game player) and
 * answers the queries of SocialService from it. Uid, AvatarUrl, Player and AllSocialGroups only
 * read these fields and send no request, so they give what the last load left there. The SDK is
 * reached through the bridge, and the handlers for initialization and a failed log-in raise this
 * service's own events, so that listeners need not know the bridge.
 */
#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "game/socialnet/SocialService.h"
#include "game/socialnet/vk/VkontakteBridges.h"

class IProfile;
class SocialSettings;
class VkSettings;

struct VkUser {
    std::string Id, FirstName, LastName;
    std::string AvatarUrl;  // 50 pixels wide
};

/// VK on the phone: the log-in and the share dialog are the SDK's, everything else goes through the REST API. Without an
/// SDK or the setting "vk_api" its initialization fails.
class VkMobile : public engine::Component, public SocialService {
    ENGINE_CLASS(VkMobile)
public:
    /// Loaded at each log-in.
    static const std::vector<VkUser>& FriendsToInvite() { return friends_to_invite; }

    SocialPlatform Platform() const override { return SocialPlatform::Vkontakte; }
    SocialCurrency Currency() const override { return SocialCurrency::Vote; }
    bool IsInitialized() const override;

    bool IsLoggedIn() const override;
    void Login() override;
    void Logout() override;
    // Gives "" while `me` is unset, so a caller must check for that before using the id as a key.
    std::string Uid() const override { return me ? me->Id : ""; }
    std::string AvatarUrl() const override { return me ? me->AvatarUrl : ""; }
    std::shared_ptr<VQ::Models::Player> Player() const override { return player; }
    AuthParams GetAuthParams() const override;

    /// The player's own id comes last, unless no friend plays.
    UserIds GetFriendsAppUsersIds() override;
    void InviteFriend() override;

    void Post(std::string_view text, const engine::Image& image) override;
    void PostNewLevelToWall() override;
    void PostAchievement(std::string_view achievement, std::string_view text) override;

    Groups AllSocialGroups() const override { return groups; }
    void JoinGroup(const std::string& id) override;
    void UpdateSocialActivity() override;

protected:
    void OnStart() override;

private:
    void OnSdkInitialized() { InitializationFinished(*this, SocialInitializationState::Success); }
    void OnSdkLoginFail() { LoginFail(); }
    void OnSdkLogout();
    void ForgetAccount();
    void StartLogin();
    engine::Routine LoadAccount();
    engine::Routine LoadMe();
    engine::Routine LoadFriendsAppUsers();
    engine::Routine LoadFriendsToInvite();
    engine::Routine LoadGroups();
    std::string AppPageUrl() const;

    // Owned here and held by its base type, so that the phone's bridge and the editor's both fit.
    std::unique_ptr<Vkontakte::VkontakteBase> bridge;
    std::shared_ptr<VkSettings> settings;
    engine::RoutineHandle login;
    std::optional<VkUser> me;
    std::vector<VkUser> friends_app_users;
    // One list for the whole process. FriendsToInvite hands out a reference to it, so a caller
    // sees later changes and must not keep iterators across a load.
    inline static std::vector<VkUser> friends_to_invite;
    std::shared_ptr<VQ::Models::Player> player;
    Groups groups;

    // Raw pointers that start as null, so code that runs before they are set can't use them.
    IProfile* profile = nullptr;
    SocialSettings* socialSettings = nullptr;
    IVkAndroidSdk* sdk = nullptr;
};
