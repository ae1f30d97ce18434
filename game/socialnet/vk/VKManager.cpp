/*
 * Logs the player into VK with the variables in the page's URL and turns later requests into calls
 * to the page. Start-up is a chain in which each step waits for the one before: URL, user,
 * friends, `LoginSucceed`, then permissions. Replies pass through `VKApiCall`, and one that is
 * malformed reads as empty values, so a bad reply does not stop the login. The list of friends is
 * shared with its callers and refilled in place. An upload passes each step's result to the next,
 * and an empty result ends it.
 */
#include "game/socialnet/vk/VKManager.h"

#include "engine/base/Json.h"
#include "engine/graphics/Image.h"
#include "engine/system/Secrets.h"
#include "game/app/HelpTools.h"
#include "game/model/GameData.h"
#include "game/socialnet/Networks.h"
#include "game/socialnet/SocialSettings.h"
#include "game/socialnet/bridges/IHostingPage.h"
#include "game/util/Conversion.h"

using engine::LogInfo;
using engine::Routine;
using engine::Value;

namespace {

// Each is a single bit, so they can be combined with `|` and tested with one mask: 2 + 4 + 8192 =
// 8198.
constexpr int kFriendsPermission = 2, kPhotosPermission = 4, kWallPermission = 8192;

}  // namespace

std::string VKData::FormatName() const {
    constexpr std::size_t kMaxLength = 20;
    constexpr std::string_view kEllipsis = "...";
    std::string name = FirstName + " " + LastName;
    if (engine::CountCharacters(name) <= kMaxLength) return name;
    // Leaves room for the dots: 17 characters of the name and 3 dots. Cutting by bytes could split
    // a multi-byte character.
    return std::string(engine::TruncateToCharacters(name, kMaxLength - kEllipsis.size())).append(kEllipsis);
}

ENGINE_MEMBERS(VKManager, PageService) {
    members.Service(&VKManager::gameData);
    // The page calls the method by this text, so the two have to change together.
    members.Operation("FriendInviteCallback", &VKManager::FriendInviteCallback);
}

// --- Start-up

void VKManager::OnCreate() {
    PageService::OnCreate();
    engine::World::Current().ActiveSceneChanged.Add(this, &VKManager::OnActiveSceneChanged);
}

void VKManager::OnStart() {
    StartRoutine(Init());
}

Routine VKManager::Init() {
    // Must come first, as the user id sent by the following requests is read from these variables.
    GetUrlVars();
    co_await GetUserInfo([](const VKData& user) { MyData = user; });
    co_await GetFriendsList();
    // Raised before the permissions are known: a missing one is logged and does not hold up the
    // login.
    LoginSucceed(*this);
    co_await CheckPermissions(kFriendsPermission | kPhotosPermission | kWallPermission, [](bool isGranted) {
        if (!isGranted) LogInfo("Init: needed permissions denied.");
    });
}

void VKManager::GetUrlVars() {
    // Without a page the URL is empty, which gives "http" and no variables.
    const std::string url = page ? page->Url() : "";
    protocol = url.starts_with("https") ? "https" : "http";
    const auto parts = engine::Split(url, '?');
    if (parts.size() < 2) return;
    // Reads the part between the first and the second "?". Values stay percent-encoded.
    for (const std::string_view variable : engine::Split(parts[1], '&')) {
        const auto pair = engine::Split(variable, '=');
        // A variable without "=" is skipped, a repeated one keeps its last value, and a second "="
        // ends the value: `k=a=b` gives "a".
        if (pair.size() >= 2) url_vars[std::string(pair[0])] = pair[1];
    }
}

std::string VKManager::UrlVar(const std::string& name) const {
    const auto found = url_vars.find(name);
    return found == url_vars.end() ? "" : found->second;
}

void VKManager::OnActiveSceneChanged(engine::Scene&) {
    if (gameData->IsHangarScene()) StartRoutine(GetFriendsList());
}

// --- The account

std::string VKManager::AvatarUrl() const {
    constexpr std::string_view kInsecure = "http://";
    const std::string& url = MyData.Photo;
    return url.starts_with(kInsecure) ? "https://" + url.substr(kInsecure.size()) : url;
}

ISocialService::AuthParams VKManager::GetAuthParams() const {
    return {{"vkontakte", UserId()}, {"api_id", API_id()}, {"signature", AuthKey()}};
}

void VKManager::FriendInviteCallback() {
    SocialSettings::ClaimInviteBonus(AnalyticsEnums::Action::GotViaVKWebGLInvitation);
}

// --- Requests

Routine VKManager::VKApiCall(std::string functionName, Value parameters, Value& reply) {
    co_await CallPage(std::move(functionName), parameters, reply);
    reply = Decode(reply);
}

Routine VKManager::GetUserInfo(std::function<void(const VKData&)> OnComplete) {
    const Value parameters =
        Value::Table({{"user_ids", UserId()}, {"fields", "first_name, photo, last_name"}});
    Value reply;
    co_await VKApiCall("users.get", parameters, reply);
    // If the response is missing, the fields read as empty texts, and `OnComplete` still gets a
    // user.
    const Value& user = reply["response"][0];
    OnComplete(
        {ToText(user["uid"]), ToText(user["first_name"]), ToText(user["last_name"]), ToText(user["photo"])});
}

Routine VKManager::GetFriendsList() {
    Value reply;
    // Assigns to the list and not to the pointer, so callers that hold the pointer see the new
    // friends. After a failed request just the player's own id is left.
    co_await VKApiCall("friends.getAppUsers", Value::Table(), reply);
    *friends_app_users = Networks::Texts(reply["response"]);
    friends_app_users->push_back(UserId());
}

Routine VKManager::GetFriendsAppUsersCount(std::function<void(int)> OnComplete) {
    Value reply;
    co_await VKApiCall("friends.getAppUsers", Value::Table(), reply);
    // Counts the friends alone; the player is not added here.
    OnComplete(static_cast<int>(reply["response"].Items().size()));
}

Routine VKManager::CheckPermissions(int neededPermissions, std::function<void(bool)> OnComplete) {
    Value reply;
    co_await VKApiCall("account.getAppPermissions", Value::Table(), reply);
    const std::int64_t mask = ConvertTo<std::int64_t>(reply["response"]).value_or(0);
    // Every requested bit has to be there: with a mask of 6, `6 & 8198` is 6 and not 8198, so the
    // answer is false. An unreadable mask counts as 0.
    OnComplete((mask & neededPermissions) == neededPermissions);
}

Routine VKManager::CheckGroupMembership(std::function<void(bool)> OnComplete) {
    const Value parameters = Value::Table({{"user_id", UserId()}, {"group_id", Networks::GameGroupId("vk")}});
    Value reply;
    co_await VKApiCall("groups.isMember", parameters, reply);
    OnComplete(ConvertTo<bool>(reply["response"]).value_or(false));
}

// --- Uploads

Routine VKManager::UploadImage(engine::Image img, TextCallback OnSuccess, TextCallback OnFail) {
    // These live in the frame of this routine, which stays suspended while a step writes to them
    // by reference.
    std::string uploadUrl, photoJson;
    Value uploadResponse;
    co_await GetPhotoUploadUrl(uploadUrl);
    if (!uploadUrl.empty()) co_await Upload(std::move(img), uploadUrl, uploadResponse);
    // Skipped when the URL or the upload failed, since the photo is then empty. Exactly one of the
    // two callbacks is called at the end.
    if (!ToText(uploadResponse["photo"]).empty()) co_await CommitUpload(uploadResponse, photoJson);
    photoJson.empty() ? OnFail("Error uploading photo") : OnSuccess(photoJson);
}

Routine VKManager::GetPhotoUploadUrl(std::string& uploadUrl) {
    const Value parameters = Value::Table({{"access_token", AccessToken()}});
    Value reply;
    co_await VKApiCall("photos.getWallUploadServer", parameters, reply);
    uploadUrl = reply["response"]["upload_url"].ToText();
}

Routine VKManager::Upload(engine::Image img, std::string uploadUrl, Value& uploadResponse) {
    // The query is the signature of the upload.
    WebTools::LogToConsole("Upload, uploadUrl: " + uploadUrl.substr(0, uploadUrl.find('?')));
    UploadResult result;
    co_await SendImage("/upload/vk/wall", uploadUrl, std::move(img), result);
    if (!result.isSuccess) co_return;
    WebTools::LogToConsole("Upload, response: " + engine::MaskSecrets(result.text));
    uploadResponse = Networks::ParseObject(result.text);
}

Routine VKManager::CommitUpload(Value uploadResponse, std::string& photoJson) {
    Value parameters = Value::Table();
    // Sent as texts whatever their type was, so a server number 1 becomes "1".
    for (const char* field : {"server", "photo", "hash"})
        parameters.Set(field, ToText(uploadResponse[field]));
    parameters.Set("access_token", AccessToken());
    Value reply;
    co_await VKApiCall("photos.saveWallPhoto", parameters, reply);
    // An error reply has no "response", which leaves `photoJson` empty and makes the upload fail.
    // On success the caller gets the whole reply, envelope included.
    if (reply.Has("response")) photoJson = engine::WriteJson(reply);
}
