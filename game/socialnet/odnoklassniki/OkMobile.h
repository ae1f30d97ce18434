/*
 * Declares the phone's Odnoklassniki service, which combines an engine component with the game's
 * common social interface. The component's start hook initializes the SDK client, and the private
 * routines then fill the fields that the public getters return. These getters only read what was
 * loaded last, so they do not wait for the network.
 */
#pragma once

#include "engine/scene/Component.h"
#include "game/socialnet/SocialService.h"
#include "game/socialnet/odnoklassniki/OkClient.h"

class IProfile;
class SocialSettings;

namespace SocialNetworks {

class OdnoklassnikiSettings;

/// Odnoklassniki on the phone. Without an SDK its initialization fails. SocialSettings does not create it.
class OkMobile : public engine::Component, public SocialService {
    ENGINE_CLASS(OkMobile)
public:
    SocialPlatform Platform() const override { return SocialPlatform::Odnoklassniki; }
    SocialCurrency Currency() const override { return SocialCurrency::Ok; }
    bool IsInitialized() const override { return client && client->IsInitialized(); }

    // Asks the SDK, not the field `isLoggedIn`, so it can be true while Init is still loading
    // data.
    bool IsLoggedIn() const override { return client && client->IsLoggedIn(); }
    void Login() override;
    /// The last user's identity stays readable.
    void Logout() override;
    std::string Uid() const override { return me.uid; }
    std::string AvatarUrl() const override { return me.smallPictureUrl; }
    std::shared_ptr<VQ::Models::Player> Player() const override { return player; }
    // Carries the user id alone, without a session key or signature.
    AuthParams GetAuthParams() const override { return {{"odnoklassniki", me.uid}}; }

    // Friends, groups, invitations and posts of images need the permission "VALUABLE_ACCESS".
    UserIds GetFriendsAppUsersIds() override { return friendsAppUsers; }
    void InviteFriend() override;

    void Post(std::string_view text, const engine::Image& image) override { ShowShareDialog(text, image); }
    void PostNewLevelToWall() override;
    void PostAchievement(std::string_view achievement, std::string_view text) override;

    Groups AllSocialGroups() const override { return allSocialGroups; }
    /// Opens the game's group in the browser, whatever the id.
    void JoinGroup(const std::string& id) override;
    void UpdateSocialActivity() override;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;

private:
    void OnClientInitialized(bool isSuccess);
    void OnAuthorized(bool isSuccess);
    void StartInit();
    engine::Routine Init();
    engine::Routine LoadMyInfo();
    engine::Routine CheckPermission(std::string permission, bool& isGranted);
    engine::Routine GetFriends();
    engine::Routine GetGroupsInfo();
    void OnMembership(std::string body);
    void RefreshToken();
    OkDialogHost CreateCanvas() const;
    void ShowShareDialog(std::string_view text, const std::string& pictureId);
    void ShowShareDialog(std::string_view text, const engine::Image& picture);

    std::shared_ptr<OdnoklassnikiSettings> settings;
    // The running start-up; stopped before a new one begins and at log-out.
    engine::RoutineHandle init;
    // Empty until LoadMyInfo has run; its uid also tells whether the account has changed.
    OkUser me;
    std::shared_ptr<VQ::Models::Player> player;
    // Starts as an empty list, so callers have one to read before the friends arrive.
    UserIds friendsAppUsers = ShareIds({});
    Groups allSocialGroups;
    bool isLoggedIn = false;  // the start-up sequence is complete
    // Prevents a second renewal while one is running; Init waits for it to clear.
    bool isTokenRefreshing = false;
    bool hasValuableAccessPermission = false;

    // Null when the container holds no SDK.
    IOkClient* client = nullptr;
    IProfile* profile = nullptr;
    SocialSettings* socialSettings = nullptr;
};

}  // namespace SocialNetworks
