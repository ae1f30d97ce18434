/*
 * Runs the game's Odnoklassniki session inside the network's web page, including its own start-up.
 * OnCreate prepares the callback pool and starts Init, which requests launch parameters and
 * profile, waits for both, then fetches the friends and announces the log-in. The page answers
 * either through operations registered by name or through a numbered callback from the pool.
 * CallByCallbackAndParams uses such numbers for the network's methods, and the user query, group
 * check and photo upload build on it. Flags set by the answers release the waiting coroutine.
 */
#include "game/socialnet/ok/Odnoklassniki.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "game/app/HelpTools.h"
#include "game/model/IProfile.h"
#include "game/server/IManager.h"
#include "game/socialnet/Networks.h"
#include "game/socialnet/SocialSettings.h"
#include "game/socialnet/bridges/IHostingPage.h"
#include "game/socialnet/ok/OkClient.h"
#include "game/ui/windows/ISplashScreen.h"
#include "game/util/Conversion.h"
#include "game/util/JsonPrefs.h"

using engine::LogInfo;
using engine::Routine;
using engine::Value;
using Networks::ParseObject;
using SocialNetworks::Odnoklassniki;
using SocialNetworks::OdnoklassnikiWebGLPlayerAPI;

namespace {

/// Drops the quotes around objects: the page sends some as texts.
std::string UnquoteObjects(std::string_view json) {
    // Drops a quote only where it touches the outside of a brace. In {"a":"{}"} the quotes around
    // the inner braces go and those around a stay, which gives {"a":{}}.
    std::string result;
    for (std::size_t i = 0; i < json.size(); ++i) {
        const bool isAroundObject =
            json.substr(i).starts_with("\"{") || json.substr(0, i + 1).ends_with("}\"");
        if (!isAroundObject) result += json[i];
    }
    return result;
}

}  // namespace

// These names are what the page calls, so they are independent of the methods' own names. For the
// virtual APIMethodCallback, the override in Odnoklassniki is the one that runs.
ENGINE_MEMBERS(SocialNetworks::OdnoklassnikiWebGLPlayerAPI, engine::Component) {
    members.Operation("APIMethodCallback", &OdnoklassnikiWebGLPlayerAPI::APIMethodCallback);
    members.Operation("JSMethodCallback", &OdnoklassnikiWebGLPlayerAPI::JSMethodCallback);
    members.Operation("PublishCallback", &OdnoklassnikiWebGLPlayerAPI::PublishCallback);
}

void OdnoklassnikiWebGLPlayerAPI::APIMethodCallback(const std::string& param) {
    LogInfo("API METHOD CALLBACK FROM STAGE: {0}", param);
}
void OdnoklassnikiWebGLPlayerAPI::JSMethodCallback(const std::string& param) {
    LogInfo("JS METHOD CALLBACK FROM STAGE: {0}", param);
}
void OdnoklassnikiWebGLPlayerAPI::PublishCallback(const std::string& param) {
    LogInfo("PUBLISH CALLBACK FROM STAGE: {0}", param);
}

std::string OdnoklassnikiWebGLPlayerAPI::StringDictionaryToJSON(
    const std::vector<std::pair<std::string, std::string>>& parameters) {
    Value object = Value::Table();
    for (const auto& [name, value] : parameters)
        object.Set(name, value);
    return engine::WriteJson(object);
}

ENGINE_MEMBERS(SocialNetworks::Odnoklassniki, SocialNetworks::OdnoklassnikiWebGLPlayerAPI) {
    // Optional, so each request checks it for null first; the other services are used without a
    // check.
    members.OptionalService(&Odnoklassniki::page);
    members.Service(&Odnoklassniki::splashScreen);
    members.Service(&Odnoklassniki::socialSettings);
    members.Service(&Odnoklassniki::profile);
    members.Service(&Odnoklassniki::http);
    members.Operation("GetAppParametersCallback", &Odnoklassniki::GetAppParametersCallback);
    members.Operation("GetProfileInfoCallback", &Odnoklassniki::GetProfileInfoCallback);
    members.Operation("FriendInviteCallback", &Odnoklassniki::FriendInviteCallback);
}

// --- Start-up

void Odnoklassniki::OnCreate() {
    // The pool has to be ready before Init starts, because the friends request takes a callback
    // from it.
    callbackPool = CallbackPool::Instance();
    callbackPool->initialize();
    StartRoutine(Init());
}

Routine Odnoklassniki::Init() {
    GetAppParameters();
    GetProfileInfo();
    // The two answers may come in either order. Both flags are looked at once a second, so
    // start-up can go on up to a second after the later answer.
    while (!app_parameters_loaded || !profile_loaded)
        co_await engine::Seconds(1);
    // Requested only after the launch data has arrived. LoginSucceed comes last, so listeners find
    // parameters, profile and friends in place.
    GetFriendsAppUsers();
    co_await engine::Until([this] { return friends_loaded; });
    LoginSucceed(*this);
}

void Odnoklassniki::GetAppParameters() {
    if (page) page->RequestAppParameters();
}

void Odnoklassniki::GetAppParametersCallback(const std::string& parameters) {
    app_params = ParseObject(parameters);
    // Set even if the text was not a JSON object; the parameters are then empty, and start-up
    // continues.
    app_parameters_loaded = true;
    // Only the names: the values include the session key and its signature.
    std::vector<std::string> names;
    for (const auto& [name, value] : app_params.Members())
        names.emplace_back(name);
    LogInfo("GetAppParametersCallback response: {0}", Networks::JoinWithCommas(names));
}

void Odnoklassniki::GetProfileInfo() {
    if (page) page->RequestProfileInfo();
}

void Odnoklassniki::GetProfileInfoCallback(const std::string& response) {
    LogInfo("GetProfileInfoCallback response: {0}", response);
    // Only "data" is kept. A response without it leaves the former profile, yet ends the wait in
    // Init all the same.
    if (const Value parsed = ParseObject(response); parsed.Has("data")) profile_info = parsed["data"];
    profile_loaded = true;
}

void Odnoklassniki::GetFriendsAppUsers() {
    // Cleared before the request, so that Init waits for this answer and not for an earlier one.
    friends_loaded = false;
    if (!page) return;
    page->RequestFriendsAppUsers(RegisterCallback([this](const std::string& response) {
        // The reply is the list itself, hence the root path. The flag follows the assignment, so
        // whoever waits for it sees the new friends.
        friends = JsonPrefs(response).ValueObjectList("/");
        friends_loaded = true;
    }));
}

// --- The account

std::string Odnoklassniki::AppParameter(std::string_view name) const {
    return ToText(app_params[name]);
}

std::string Odnoklassniki::AvatarUrl() const {
    return ToText(profile_info["pic_1"]);
}

// Builds a new list from the stored records at each call: [{"uid":"1"},{"uid":"2"}] gives "1" and
// "2".
ISocialService::UserIds Odnoklassniki::GetFriendsAppUsersIds() {
    std::vector<std::string> ids;
    for (const Value& record : friends.Items())
        ids.push_back(ToText(record["uid"]));
    return ShareIds(std::move(ids));
}

ISocialService::AuthParams Odnoklassniki::GetAuthParams() const {
    // Includes the session key and signature that GetAppParametersCallback keeps out of the log,
    // so the result must not be logged either.
    return {{"odnoklassniki", UserId()}, {"session_key", SessionKey()}, {"signature", AuthSig()}};
}

// --- Calls to the network

std::int64_t Odnoklassniki::RegisterCallback(TextCallback action) {
    // Stores the action in the pool and returns its number, which the page sends back to say which
    // request it is answering.
    Callback& callback = callbackPool->getCallback(CallbackType::DISPOSABLE);
    // The action usually captures `this`. The handle is checked before it runs, so an answer that
    // comes after this component is destroyed is dropped.
    callback.action = [self = engine::Handle(this), action = std::move(action)](const Value& result,
                                                                                Callback&) {
        if (self) action(ToText(result));  // the page may send JSON as a value or as a string
    };
    return callback.id();
}

void Odnoklassniki::CallByCallbackAndParams(const Value& parameters, TextCallback action) {
    // Checked before registering, so that no pool entry is taken for a request that cannot be
    // sent.
    if (!page) return;
    const std::string json = engine::WriteJson(parameters);
    // Registered before the call, since the page needs the number and may answer at once.
    const std::int64_t id = RegisterCallback(std::move(action));
    WebTools::LogToConsole(engine::Format("{0}({1}, {2});", "CallByCallbackAndParams", json, id));
    page->Call(ToText(parameters["method"]), json, id);
}

void Odnoklassniki::APIMethodCallback(const std::string& param) {
    LogInfo("OKAPIExample APICALLBACK: {0}", param);
}

// The lists can be references because they are joined into text before this returns. The callback
// is copied into the action, which runs later.
void Odnoklassniki::GetUserInfo(const std::vector<std::string>& uids, const std::vector<std::string>& fields,
                                std::function<void(const Value&, bool)> finishCallback) {
    const Value parameters = Value::Table({{"method", "users.getInfo"},
                                           {"uids", Networks::JoinWithCommas(uids)},
                                           {"fields", Networks::JoinWithCommas(fields)}});
    CallByCallbackAndParams(parameters, [finishCallback](const std::string& text) {
        LogInfo("{0} {1} action: {2}", "GetUserInfo", "CallByCallbackAndParams", text);
        const Value response = ParseObject(text);
        if (response.IsNone()) return engine::LogError("GetUserInfo: the response is no JSON object");
        // Errors arrive as ordinary replies with another status; they are logged and the callback
        // is not called.
        if (ToText(response["status"]) != "ok")
            return engine::LogWarning("GetUserInfo error: {0}", ToText(response["error"]));
        for (const Value& user : response["data"].Items())
            LogInfo("{0}", ToText(user));
        if (finishCallback) finishCallback(response["data"], true);
    });
}

Routine Odnoklassniki::CheckGroupMembership(std::function<void(bool)> OnComplete) {
    const Value parameters = Value::Table({{"method", "group.getUserGroupsByIds"},
                                           {"uids", UserId()},
                                           {"group_id", Networks::GameGroupId("ok")}});
    // Turns the callback into something a coroutine can await: Callback() delivers the text and
    // Arrival() ends the wait.
    const Networks::Reply<std::string> response;
    CallByCallbackAndParams(parameters, response.Callback());
    co_await response.Arrival();
    // The status of the first record decides, as in {"data":[{"status":"MODERATOR"}]}, which gives
    // true. Without a record "UNKNOWN" is used, which gives false.
    OnComplete(IsOkGroupMember(JsonPrefs(*response).ValueString("data/0/status", "UNKNOWN")));
}

Routine Odnoklassniki::updateSocialActivity() {
    // Saves the request when joining has already been recorded.
    if (Networks::HasDone(*profile, SocialAction::joined)) co_return;
    co_await CheckGroupMembership([this](bool isMember) {
        if (isMember) socialSettings->ReportSocialActivity(SocialAction::joined);
    });
}

Routine Odnoklassniki::UploadImage(engine::Image img, TextCallback OnSuccess, TextCallback OnFail) {
    splashScreen->ShowWaitingIndicator(true);
    const Networks::Reply<std::string> target;
    CallByCallbackAndParams(Value::Table({{"method", "photosV2.getUploadUrl"}, {"aid", "other"}}),
                            target.Callback());
    co_await target.Arrival();

    // Unquoting comes first, because a "data" sent as text would have no "upload_url" to look up.
    // If there is no address, the upload is skipped and the token stays empty.
    const std::string uploadUrl = ToText(ParseObject(UnquoteObjects(*target))["data"]["upload_url"]);
    std::string token;
    // The image and the token are passed by reference; both live in this coroutine, which waits
    // until the upload has ended.
    if (!uploadUrl.empty()) co_await UploadThroughServer(uploadUrl, img, token);
    // Hidden before the callbacks, so that whatever they show is not covered by the indicator.
    splashScreen->ShowWaitingIndicator(false);
    token.empty() ? OnFail("Error uploading photo") : OnSuccess(token);
}

// Posts the image to the game server together with the network's upload address. The result is
// only the token, which the caller passes in empty and finds still empty after a failure.
Routine Odnoklassniki::UploadThroughServer(std::string uploadUrl, const engine::Image& img,
                                           std::string& token) {
    const auto request = http->CreateRequest("/upload/ok/wall");
    request->Form().Add("uploadUrl", uploadUrl);
    request->Form().Add("image", Networks::JpegAsBase64(img));
    const Networks::Reply<Value> photos;
    // Both handlers complete the same reply, a failed request with an empty value. The wait
    // therefore ends either way, and after a failure the loop finds no photos.
    http->StartAsyncRequest(
        request,
        [finish = photos.Callback()](Http::IResponse& response) { finish(response.Data()["photos"]); },
        [finish = photos.Callback()](Http::IResponse&) { finish(Value()); });
    co_await photos.Arrival();
    // Photos are keyed by id and the last one wins: {"11":{"token":"a"},"12":{"token":"b"}} leaves
    // "b" if 12 is listed last.
    for (const auto& [id, photo] : (*photos).Members())
        token = ToText(photo["token"]);
}

void Odnoklassniki::FriendInviteCallback(const std::string& parameters) {
    LogInfo("FriendInviteCallback parameters: {0}", parameters);
    const Value parsed = ParseObject(parameters);
    if (parsed.IsNone()) return engine::LogError("FriendInviteCallback: the parameters are no JSON object");
    const std::string result = JsonPrefs(parsed).ValueString("result");
    // Only a result that is present and not "cancel" goes on to claim the bonus; a closed dialog
    // or an absent result ends here.
    if (result.empty() || result == "cancel") return LogInfo("Error while friends invite");
    Networks::ClaimInviteBonus(*profile, AnalyticsEnums::Action::GotViaOdnoklassnikiInvitation);
}
