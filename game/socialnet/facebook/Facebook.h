#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/socialnet/SocialService.h"

class GameData;
class IFacebookClient;
class IProfile;
class ISplashScreen;
class SocialSettings;
struct FacebookResult;

class FacebookBase : public engine::Component, public SocialService {
    ENGINE_CLASS(FacebookBase)
public:
    bool CustomLinkAccountPageGroupItemTemplate() const override { return true; }

protected:
    GameData* gameData = nullptr;
    IProfile* profile = nullptr;
    SocialSettings* socialSettings = nullptr;
};

namespace SocialNetworks {

/// Facebook on the phone. Without a client its initialization fails.
class Facebook : public FacebookBase {
    ENGINE_CLASS(Facebook)
public:
    static constexpr bool UsingGamingProfile = true;
    /// The required ones, then the optional ones.
    static std::vector<std::string> AllPermissions();

    SocialPlatform Platform() const override { return SocialPlatform::Facebook; }
    SocialCurrency Currency() const override { return SocialCurrency::Dollar; }
    bool IsInitialized() const override;

    bool IsLoggedIn() const override;
    /// LoginSucceed may come before Player is set.
    void Login() override;
    void Logout() override;
    std::string Uid() const override;
    std::string AvatarUrl() const override;
    std::shared_ptr<VQ::Models::Player> Player() const override { return player; }
    AuthParams GetAuthParams() const override;

    /// Empty until the network responds.
    UserIds GetFriendsAppUsersIds() override;
    bool FriendsInvitationsAllowed() const override { return false; }
    void InviteFriend() override;

    /// Shares a page of the game server that shows the image; the text is not used.
    void Post(std::string_view text, const engine::Image& image) override;

    Groups AllSocialGroups() const override { return groups; }
    /// Opens the game's page in the browser, which counts as joining it.
    void JoinGroup(const std::string& id) override;
    void UpdateSocialActivity() override;

protected:
    void OnStart() override;
    void OnFocus(bool focused) override;

private:
    void OnInitialized();
    void LoginCallback();
    void OnName(const FacebookResult& result);
    void CheckAppPage(EventId = {}, EventInfo* = nullptr);
    /// False when the SDK is not ready for a dialog; a player who is logged out is then asked to log in.
    bool EnsureLoggedIn();
    void OnInvitation(const FacebookResult& result);
    engine::Routine UploadAndShare(std::string jpeg);

    bool isAppPageOpened = false;
    std::shared_ptr<VQ::Models::Player> player;
    Groups groups;
    Dispatcher::Subscriptions subscriptions;

    IFacebookClient* client = nullptr;
    ISplashScreen* splashScreen = nullptr;
};

}  // namespace SocialNetworks
