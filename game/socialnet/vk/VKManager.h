#pragma once

#include <map>

#include "game/socialnet/bridges/PageService.h"

class GameData;
namespace engine {
class Scene;
}

struct VKData {
    /// Both names, shortened with "..." to at most 20 characters.
    std::string FormatName() const;

    std::string ViewerId, FirstName, LastName, Photo;
};

/// VK inside the network's application page. The page's URL identifies the player.
class VKManager : public PageService {
    ENGINE_CLASS(VKManager)
public:
    /// Set before LoginSucceed.
    inline static VKData MyData;

    SocialPlatform Platform() const override { return SocialPlatform::Vkontakte; }
    SocialCurrency Currency() const override { return SocialCurrency::Vote; }
    std::string Uid() const override { return UserId(); }
    std::string AvatarUrl() const override;
    AuthParams GetAuthParams() const override;
    /// Ends with the player's own id. Refreshed in place on every entry into the hangar.
    UserIds GetFriendsAppUsersIds() override { return friends_app_users; }

    // --- Launch variables; empty when missing
    std::string UserId() const { return UrlVar("viewer_id"); }
    std::string API_id() const { return UrlVar("api_id"); }
    std::string AuthKey() const { return UrlVar("auth_key"); }
    std::string AccessToken() const { return UrlVar("access_token"); }
    /// The page's scheme: "https" or "http".
    const std::string& Protocol() const { return protocol; }

    // --- Requests. A missing or malformed value reads as empty, 0 or false.
    engine::Routine GetUserInfo(std::function<void(const VKData&)> OnComplete);
    engine::Routine GetFriendsList();
    engine::Routine GetFriendsAppUsersCount(std::function<void(int)> OnComplete);
    /// Whether every bit of the mask is granted.
    engine::Routine CheckPermissions(int neededPermissions, std::function<void(bool)> OnComplete);
    engine::Routine CheckGroupMembership(std::function<void(bool)> OnComplete);
    /// Saves a photo for the player's wall. `OnSuccess` gets VK's description of it, in JSON.
    engine::Routine UploadImage(engine::Image img, TextCallback OnSuccess, TextCallback OnFail);

    /// Called by the page when the invitation dialog ends.
    void FriendInviteCallback();

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    engine::Routine Init();
    void GetUrlVars();
    std::string UrlVar(const std::string& name) const;
    void OnActiveSceneChanged(engine::Scene& scene);
    /// Calls a REST method and waits for the whole reply: {"response": ...} or {"error": ...}.
    engine::Routine VKApiCall(std::string functionName, engine::Value parameters, engine::Value& reply);

    // The steps of an upload. Each leaves its result empty when it fails.
    engine::Routine GetPhotoUploadUrl(std::string& uploadUrl);
    engine::Routine Upload(engine::Image img, std::string uploadUrl, engine::Value& uploadResponse);
    engine::Routine CommitUpload(engine::Value uploadResponse, std::string& photoJson);

    std::map<std::string, std::string> url_vars;
    std::string protocol;
    std::shared_ptr<std::vector<std::string>> friends_app_users =
        std::make_shared<std::vector<std::string>>();

    GameData* gameData = nullptr;
};
