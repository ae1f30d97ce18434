#pragma once

#include "game/socialnet/web/PageService.h"

class ISplashScreen;

/// My World inside the network's application page. LoginSucceed follows once the page has delivered the launch
/// parameters, the profile and the friends.
class Moimir : public PageService {
    ENGINE_CLASS(Moimir)
public:
    SocialPlatform Platform() const override { return SocialPlatform::Mail; }
    SocialCurrency Currency() const override { return SocialCurrency::Mailik; }
    std::string Uid() const override { return UserId(); }
    std::string AvatarUrl() const override;
    /// With the signed launch parameters, from which the game server verifies the signature.
    AuthParams GetAuthParams() const override;
    UserIds GetFriendsAppUsersIds() override;

    // --- Not supported: these throw
    void Login() override;
    void Logout() override;
    void JoinGroup(const std::string& id) override;

    // --- What the page has delivered; empty when missing
    std::string UserId() const;
    std::string SessionKey() const;
    std::string AuthSig() const;
    const engine::Value& ProfileInfo() const { return profile_info; }

    // --- The stream
    /// Uploads the image, then opens the network's dialog. A failure is only logged.
    void Post(std::string_view text, const engine::Image& image) override;
    /// Into the player's album, if he confirms. `OnSuccess` gets the image's URL on the network.
    engine::Routine UploadImage(engine::Image img, TextCallback OnSuccess, TextCallback OnFail);

    // --- Called by the page, each with a JSON object
    void GetAppParametersCallback(const std::string& result);
    void GetProfileInfoCallback(const std::string& result);
    void FriendInvitationCallback(const std::string& result);

protected:
    void OnCreate() override;

private:
    engine::Routine Init();
    void GetAppParameters();
    void GetProfileInfo();
    void GetFriendsAppUsers();
    void OnFriends(const engine::Value& result, Callback& callback);

    /// Calls a page function and waits for its result.
    engine::Routine callByCallbackAndParams(std::string functionName, engine::Value parameters,
                                            engine::Value& result);
    /// Calls a page function; `action` gets every firing of the event.
    void callMailruByObjectMailruListenerAndCallback(std::string_view functionName,
                                                     const engine::Value& paramsObject,
                                                     std::string_view mailruListenEvent,
                                                     Callback::Action action);
    /// Waits for the event that ends the confirmation dialog.
    engine::Routine AddToAlbum(std::string url, engine::Value& event);
    void PostToStream(const std::string& text, const std::string& imageUrl);
    void ReturnToPage();

    engine::Value app_params, profile_info, friends;
    bool app_parameters_loaded = false, profile_loaded = false, friends_loaded = false;

    ISplashScreen* splashScreen = nullptr;
};
