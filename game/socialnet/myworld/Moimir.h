#pragma once

#include "game/socialnet/bridges/LaunchDataService.h"

class ISplashScreen;

/// My World inside the network's application page.
class Moimir : public LaunchDataService {
    ENGINE_CLASS(Moimir)
public:
    SocialPlatform Platform() const override { return SocialPlatform::Mail; }
    SocialCurrency Currency() const override { return SocialCurrency::Mailik; }
    std::string Uid() const override { return UserId(); }
    std::string AvatarUrl() const override;
    /// With the signed launch parameters, from which a game server can verify the signature.
    AuthParams GetAuthParams() const override;

    // --- Not supported: these throw
    void Login() override;
    void Logout() override;
    void JoinGroup(const std::string& id) override;

    // --- What the page has delivered; empty when missing
    std::string UserId() const { return AppParameter("vid"); }
    std::string SessionKey() const { return AppParameter("session_key"); }
    std::string AuthSig() const { return AppParameter("sig"); }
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

private:
    /// Calls a page function and waits for its result.
    engine::Routine callByCallbackAndParams(std::string functionName, engine::Value parameters,
                                            engine::Value& result);
    /// Calls a page function; `action` gets every firing of the event.
    void callMailruByObjectMailruListenerAndCallback(std::string_view functionName,
                                                     const engine::Value& paramsObject,
                                                     std::string_view mailruListenEvent,
                                                     Callback::Action action);
    /// Waits for the event that ends the confirmation dialog; none after a timeout.
    engine::Routine AddToAlbum(std::string url, engine::Value& event);
    void PostToStream(const std::string& text, const std::string& imageUrl);
    void ReturnToPage();

    ISplashScreen* splashScreen = nullptr;
};
