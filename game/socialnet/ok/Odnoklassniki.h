#pragma once

#include <functional>

#include "engine/base/Value.h"
#include "engine/graphics/Image.h"
#include "engine/scene/Component.h"
#include "game/socialnet/SocialService.h"
#include "game/socialnet/bridges/CallbackPool.h"

class IHostingPage;
class IProfile;
class ISplashScreen;
class SocialSettings;
namespace Http {
class IManager;
}

namespace SocialNetworks {

/// The hosting page's callbacks that are only logged.
class OdnoklassnikiWebGLPlayerAPI : public engine::Component {
    ENGINE_CLASS(OdnoklassnikiWebGLPlayerAPI)
public:
    virtual void APIMethodCallback(const std::string& param);
    void JSMethodCallback(const std::string& param);
    void PublishCallback(const std::string& param);

    /// A compact JSON object of strings, in the given order.
    static std::string StringDictionaryToJSON(
        const std::vector<std::pair<std::string, std::string>>& parameters);
};

/// Odnoklassniki for a game that runs inside the network's web page, where the player is logged in already. Its only event
/// is LoginSucceed, once the page has delivered the launch parameters, the profile and the friends. SocialSettings does
/// not create it.
class Odnoklassniki : public OdnoklassnikiWebGLPlayerAPI, public SocialService {
    ENGINE_CLASS(Odnoklassniki)
public:
    using TextCallback = std::function<void(const std::string& text)>;

    SocialPlatform Platform() const override { return SocialPlatform::Odnoklassniki; }
    SocialCurrency Currency() const override { return SocialCurrency::Ok; }
    std::string Uid() const override { return UserId(); }
    std::string AvatarUrl() const override;
    /// With the session key and its signature as the page gave them: never log them.
    AuthParams GetAuthParams() const override;
    UserIds GetFriendsAppUsersIds() override;
    void UpdateSocialActivity() override { StartRoutine(updateSocialActivity()); }

    // --- Calls to the network. They wait for the page without a time limit.
    /// The callback gets the list of user records; it is not called after an error.
    void GetUserInfo(const std::vector<std::string>& uids, const std::vector<std::string>& fields,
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

protected:
    void OnCreate() override;

private:
    std::string AppParameter(std::string_view name) const;
    std::string UserId() const { return AppParameter("logged_user_id"); }
    std::string SessionKey() const { return AppParameter("session_key"); }
    std::string AuthSig() const { return AppParameter("auth_sig"); }

    engine::Routine Init();
    void GetAppParameters();
    void GetProfileInfo();
    void GetFriendsAppUsers();
    engine::Routine updateSocialActivity();
    /// `token` stays empty on failure.
    engine::Routine UploadThroughServer(std::string uploadUrl, const engine::Image& img, std::string& token);

    /// `parameters` holds the REST "method" and its arguments; `action` gets the response as JSON.
    void CallByCallbackAndParams(const engine::Value& parameters, TextCallback action);
    /// The id under which the page answers, once. An answer that comes after this component is gone is dropped.
    std::int64_t RegisterCallback(TextCallback action);

    engine::Value app_params, profile_info, friends;
    bool app_parameters_loaded = false, profile_loaded = false, friends_loaded = false;
    engine::Handle<CallbackPool> callbackPool;

    IHostingPage* page = nullptr;
    ISplashScreen* splashScreen = nullptr;
    SocialSettings* socialSettings = nullptr;
    IProfile* profile = nullptr;
    Http::IManager* http = nullptr;
};

}  // namespace SocialNetworks
