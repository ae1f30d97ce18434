// The client of the VK REST API.
//
//     const VkRequest request = VkApi::groups().join({{"group_id", id}});
//     StartRoutine(request.Start([](const std::string& response) {...}));
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Routine.h"

namespace Vkontakte {

struct VkRequest {
    /// Those without a name or a value are not sent.
    using Parameters = std::vector<std::pair<std::string, std::optional<std::string>>>;
    using OnComplete = std::function<void(const std::string& response)>;
    static constexpr int kMaxAttempts = 5;
    static constexpr float kRetrySeconds = 1;

    /// A VK error object counts as a response. When all attempts fail the routine ends without the callback. It may
    /// outlive this request.
    engine::Routine Start(OnComplete onComplete) const;

    std::string methodName;  // "users.get"
    Parameters methodParameters;
};

/// One group of REST methods.
class VkApiBase {
public:
    using Parameters = VkRequest::Parameters;
    VkRequest prepareRequest(std::string_view methodName, Parameters parameters) const;

protected:
    explicit VkApiBase(std::string_view group) : group(group) {}

private:
    std::string_view group;
};

struct VkApiUsers : VkApiBase {
    VkApiUsers() : VkApiBase("users") {}
    VkRequest get(const Parameters& with) const { return prepareRequest("get", with); }
};
struct VkApiFriends : VkApiBase {
    VkApiFriends() : VkApiBase("friends") {}
    VkRequest getAppUsers(const Parameters& with = {}) const { return prepareRequest("getAppUsers", with); }
    VkRequest getOnline(const Parameters& with = {}) const { return prepareRequest("getOnline", with); }
};
struct VkApiGroups : VkApiBase {
    VkApiGroups() : VkApiBase("groups") {}
    VkRequest getById(const Parameters& with) const { return prepareRequest("getById", with); }
    VkRequest join(const Parameters& with) const { return prepareRequest("join", with); }
    VkRequest isMember(const Parameters& with) const { return prepareRequest("isMember", with); }
};
struct VkApiApps : VkApiBase {
    VkApiApps() : VkApiBase("apps") {}
    VkRequest getFriendsList(const Parameters& with) const { return prepareRequest("getFriendsList", with); }
    VkRequest sendRequest(const Parameters& with) const { return prepareRequest("sendRequest", with); }
};

struct VkApi {
    static VkApiUsers users() { return {}; }
    static VkApiFriends friends() { return {}; }
    static VkApiGroups groups() { return {}; }
    static VkApiApps apps() { return {}; }
};

/// The request that invites a friend to the game.
VkRequest Invitation(const std::string& receiverId);
/// The error code of its response, which is logged; none on success. When VK wants the player to confirm, this opens
/// that page in the browser and counts as success, unless the page is not one of the network's own.
std::optional<int> ReadInvitationResponse(const std::string& response);

/// The names of permissions.
namespace Scope {
constexpr std::string_view NOTIFY = "notify", FRIENDS = "friends", PHOTOS = "photos", AUDIO = "audio",
                           VIDEO = "video", DOCS = "docs", NOTES = "notes", PAGES = "pages",
                           STATUS = "status", WALL = "wall", GROUPS = "groups", MESSAGES = "messages",
                           NOTIFICATIONS = "notifications", STATS = "stats", ADS = "ads", OFFLINE = "offline",
                           NOHTTPS = "nohttps", DIRECT = "direct";
}

}  // namespace Vkontakte
