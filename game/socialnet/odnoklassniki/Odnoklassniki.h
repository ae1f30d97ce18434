#pragma once

#include "game/socialnet/bridges/LaunchDataService.h"

class ISplashScreen;
class SocialSettings;

namespace SocialNetworks {

/// The hosting page's callbacks that are only logged.
class OdnoklassnikiWebGLPlayerAPI : public LaunchDataService {
    ENGINE_CLASS(OdnoklassnikiWebGLPlayerAPI)
public:
    virtual void APIMethodCallback(const std::string& param);
    void JSMethodCallback(const std::string& param);
    void PublishCallback(const std::string& param);

    /// A compact JSON object of strings, in the given order.
    static std::string StringDictionaryToJSON(
        const std::vector<std::pair<std::string, std::string>>& parameters);
};

/// Odnoklassniki inside the network's application page. SocialSettings does not create it.
class Odnoklassniki : public OdnoklassnikiWebGLPlayerAPI {
    ENGINE_CLASS(Odnoklassniki)
public:
    SocialPlatform Platform() const override { return SocialPlatform::Odnoklassniki; }
    SocialCurrency Currency() const override { return SocialCurrency::Ok; }
    std::string Uid() const override { return UserId(); }
    std::string AvatarUrl() const override;
    /// With the session key and its signature as the page gave them: never log them.
    AuthParams GetAuthParams() const override;
    void UpdateSocialActivity() override { StartRoutine(updateSocialActivity()); }

    // --- Calls to the network
    /// The callback gets the list of user records; it is not called after an error.
    engine::Routine GetUserInfo(
        std::vector<std::string> uids, std::vector<std::string> fields,
        std::function<void(const engine::Value& users, bool isSuccess)> finishCallback);
    engine::Routine CheckGroupMembership(std::function<void(bool isMember)> OnComplete);
    /// Uploads through the game server. `OnSuccess` gets the photo's token for a wall post, `OnFail` a message.
    engine::Routine UploadImage(engine::Image img, TextCallback OnSuccess, TextCallback OnFail);

    // --- Called by the page script
    void GetAppParametersCallback(const std::string& parameters);
    void GetProfileInfoCallback(const std::string& response);
    /// The result of the network's invitation dialog.
    void FriendInviteCallback(const std::string& parameters);
    void APIMethodCallback(const std::string& param) override;

private:
    std::string UserId() const { return AppParameter("logged_user_id"); }
    std::string SessionKey() const { return AppParameter("session_key"); }
    std::string AuthSig() const { return AppParameter("auth_sig"); }

    /// `parameters` holds the REST "method" and its arguments. `response` is JSON; empty after a timeout.
    engine::Routine CallByCallbackAndParams(engine::Value parameters, std::string& response,
                                            float timeout = INFINITY);
    engine::Routine updateSocialActivity();

    ISplashScreen* splashScreen = nullptr;
    SocialSettings* socialSettings = nullptr;
};

}  // namespace SocialNetworks
