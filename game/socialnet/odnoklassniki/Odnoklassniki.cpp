/*
 * Connects the game to Odnoklassniki while it runs inside the network's web page. The page script
 * calls the operations registered here by name and hands over the launch parameters, the profile
 * and the result of the invitation dialog as JSON text. Requests in the other direction go through
 * CallByCallbackAndParams, a coroutine that waits for the page's answer; the user query, the group
 * check and the photo upload are built on it. The launch data and the profile are kept in the base
 * class, where the account methods read them.
 */
#include "game/socialnet/odnoklassniki/Odnoklassniki.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/graphics/Image.h"
#include "game/app/HelpTools.h"
#include "game/model/IProfile.h"
#include "game/socialnet/Networks.h"
#include "game/socialnet/SocialSettings.h"
#include "game/socialnet/odnoklassniki/OkClient.h"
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

/// Drops the quotes around objects: the page sends some as strings.
std::string UnquoteObjects(std::string_view json) {
    // Judges each quote by its neighbour: an opening one goes if a brace follows, a closing one if
    // a brace precedes. So {"data":"{}"} becomes {"data":{}}, while the quotes around the name
    // data stay.
    std::string result;
    for (std::size_t i = 0; i < json.size(); ++i) {
        const bool isAroundObject =
            json.substr(i).starts_with("\"{") || json.substr(0, i + 1).ends_with("}\"");
        if (!isAroundObject) result += json[i];
    }
    return result;
}

}  // namespace

// The page calls by these texts, so they must stay the same even if a method is renamed.
// APIMethodCallback is virtual, so the pointer registered here reaches the override in
// Odnoklassniki.
ENGINE_MEMBERS(SocialNetworks::OdnoklassnikiWebGLPlayerAPI, LaunchDataService) {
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
    members.Service(&Odnoklassniki::splashScreen);
    members.Service(&Odnoklassniki::socialSettings);
    members.Operation("GetAppParametersCallback", &Odnoklassniki::GetAppParametersCallback);
    members.Operation("GetProfileInfoCallback", &Odnoklassniki::GetProfileInfoCallback);
    members.Operation("FriendInviteCallback", &Odnoklassniki::FriendInviteCallback);
}

// --- Start-up

void Odnoklassniki::GetAppParametersCallback(const std::string& parameters) {
    // Logs what SetAppParameters returns rather than the text itself, which carries the session
    // key and its signature.
    LogInfo("GetAppParametersCallback response: {0}", SetAppParameters(parameters));
}

void Odnoklassniki::GetProfileInfoCallback(const std::string& response) {
    LogInfo("GetProfileInfoCallback response: {0}", response);
    // A response without "data" keeps the former profile, but the profile still counts as loaded.
    if (const Value parsed = ParseObject(response); parsed.Has("data")) profile_info = parsed["data"];
    profile_loaded = true;
}

// --- The account

std::string Odnoklassniki::AvatarUrl() const {
    return ToText(profile_info["pic_1"]);
}

ISocialService::AuthParams Odnoklassniki::GetAuthParams() const {
    return {{"odnoklassniki", UserId()}, {"session_key", SessionKey()}, {"signature", AuthSig()}};
}

// --- Calls to the network

Routine Odnoklassniki::CallByCallbackAndParams(Value parameters, std::string& response, float timeout) {
    WebTools::LogToConsole(engine::Format("CallByCallbackAndParams({0});", engine::WriteJson(parameters)));
    Value result;
    // The method's name is read from the parameters and also stays among them, so a caller gives
    // it once, under "method".
    co_await CallPage(ToText(parameters["method"]), parameters, result, timeout);
    response = ToText(result);  // the page may send JSON as a value or as a string
}

void Odnoklassniki::APIMethodCallback(const std::string& param) {
    LogInfo("OKAPIExample APICALLBACK: {0}", param);
}

// The lists and the callback are taken by value because the coroutine outlives the caller's
// statement while it waits for the page.
Routine Odnoklassniki::GetUserInfo(std::vector<std::string> uids, std::vector<std::string> fields,
                                   std::function<void(const Value&, bool)> finishCallback) {
    const Value parameters = Value::Table({{"method", "users.getInfo"},
                                           {"uids", Networks::JoinWithCommas(uids)},
                                           {"fields", Networks::JoinWithCommas(fields)}});
    std::string json;
    co_await CallByCallbackAndParams(parameters, json);
    LogInfo("GetUserInfo CallByCallbackAndParams action: {0}", json);
    const Value response = ParseObject(json);
    if (response.IsNone()) co_return engine::LogError("GetUserInfo: the response is not a JSON object");
    // A reply that parses can still be a refusal, so only the status "ok" leads on to the records.
    if (ToText(response["status"]) != "ok")
        co_return engine::LogWarning("GetUserInfo error: {0}", ToText(response["error"]));
    for (const Value& user : response["data"].Items())
        LogInfo("{0}", ToText(user));
    if (finishCallback) finishCallback(response["data"], true);
}

Routine Odnoklassniki::CheckGroupMembership(std::function<void(bool)> OnComplete) {
    const Value parameters = Value::Table({{"method", "group.getUserGroupsByIds"},
                                           {"uids", UserId()},
                                           {"group_id", Networks::GameGroupId("ok")}});
    std::string response;
    co_await CallByCallbackAndParams(parameters, response);
    // Only the first record counts: {"data":[{"status":"ADMIN"}]} gives true. An empty list or an
    // unreadable reply falls back to "UNKNOWN", which is no member's status.
    OnComplete(IsOkGroupMember(JsonPrefs(response).ValueString("data/0/status", "UNKNOWN")));
}

Routine Odnoklassniki::updateSocialActivity() {
    // Once joining is recorded, neither the request nor the report is repeated.
    if (Networks::HasDone(*profile, SocialAction::joined)) co_return;
    co_await CheckGroupMembership([this](bool isMember) {
        if (isMember) socialSettings->ReportSocialActivity(SocialAction::joined);
    });
}

Routine Odnoklassniki::UploadImage(engine::Image img, TextCallback OnSuccess, TextCallback OnFail) {
    splashScreen->ShowWaitingIndicator(true);
    const Value parameters = Value::Table({{"method", "photosV2.getUploadUrl"}, {"aid", "other"}});
    std::string target;
    // The wait is limited because the indicator is showing. After a timeout the target is empty,
    // so no address is found, the upload is skipped and the token stays empty.
    co_await CallByCallbackAndParams(parameters, target, Networks::kMaxBlockingSeconds);

    // The quotes must go before parsing: if "data" came as a string, "upload_url" could not be
    // looked up in it.
    const std::string uploadUrl = ToText(ParseObject(UnquoteObjects(target))["data"]["upload_url"]);
    UploadResult upload;
    if (!uploadUrl.empty()) co_await SendImage("/upload/ok/wall", uploadUrl, std::move(img), upload);
    // A failed or skipped upload gives an empty value, over which the loop below does not run.
    const Value photos = upload.isSuccess ? ParseObject(upload.text)["photos"] : Value();
    std::string token;  // the last photo decides
    for (const auto& [id, photo] : photos.Members())
        token = ToText(photo["token"]);

    // Success and the handled failures all meet here, so the indicator is hidden before either
    // callback runs. An empty token is the one sign of failure; both callbacks must be set.
    splashScreen->ShowWaitingIndicator(false);
    token.empty() ? OnFail("Error uploading photo") : OnSuccess(token);
}

void Odnoklassniki::FriendInviteCallback(const std::string& parameters) {
    LogInfo("FriendInviteCallback parameters: {0}", parameters);
    const Value parsed = ParseObject(parameters);
    if (parsed.IsNone())
        return engine::LogError("FriendInviteCallback: the parameters are not a JSON object");
    // A missing result counts like "cancel" and earns nothing; any other text claims the bonus.
    const std::string result = JsonPrefs(parsed).ValueString("result");
    if (result.empty() || result == "cancel") return LogInfo("Error while friends invite");
    SocialSettings::ClaimInviteBonus(AnalyticsEnums::Action::GotViaOdnoklassnikiInvitation);
}
