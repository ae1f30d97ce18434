/*
 * Connects the game to a network page that answers through three named callbacks and through
 * numbered handlers. The first two callbacks feed the start-up sequence of the base class; the
 * third rewards invitations. Sharing an image is a chain: the game server stores it, the page
 * copies it into an album, the copy's address is looked up, and a stream post is opened with it.
 * Each step of the chain needs a value from the one before.
 */
#include "game/socialnet/myworld/Moimir.h"

#include "engine/base/Json.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Image.h"
#include "game/app/HelpTools.h"
#include "game/model/IProfile.h"
#include "game/socialnet/Networks.h"
#include "game/socialnet/SocialSettings.h"
#include "game/socialnet/bridges/IHostingPage.h"
#include "game/ui/windows/ISplashScreen.h"
#include "game/util/Conversion.h"

using engine::Graphics;
using engine::LogError;
using engine::LogInfo;
using engine::Routine;
using engine::Value;

namespace {

constexpr std::string_view kAlbum = "_myphoto";
constexpr int kWindowWidth = 960, kWindowHeight = 600;

}  // namespace

ENGINE_MEMBERS(Moimir, LaunchDataService) {
    members.Service(&Moimir::splashScreen);
    members.Operation("GetAppParametersCallback", &Moimir::GetAppParametersCallback);
    members.Operation("GetProfileInfoCallback", &Moimir::GetProfileInfoCallback);
    members.Operation("FriendInvitationCallback", &Moimir::FriendInvitationCallback);
}

// --- Start-up

void Moimir::GetAppParametersCallback(const std::string& result) {
    // The argument does the real work: it stores the parameters and raises the flag that Init
    // waits for, so this line is more than logging.
    LogInfo("GetAppParametersCallback result\n{0}", SetAppParameters(result));
}

void Moimir::GetProfileInfoCallback(const std::string& result) {
    LogInfo("GetProfileInfoCallback result\n{0}", result);
    const Value info = Networks::ParseObject(result);
    // Leaves profile_loaded unset, so Init keeps waiting and no login is reported until a valid
    // profile comes.
    if (info.IsNone()) return LogError("Moimir: the profile is not a JSON object");
    profile_info = info;
    if (!info.Has("first_name")) profile_info.Set("first_name", profile->PlayerName());
    if (!info.Has("pic_50")) profile_info.Set("pic_50", "");
    profile_loaded = true;
}

// --- The account

std::string Moimir::AvatarUrl() const {
    return ToText(profile_info["pic_small"]);
}

// Rebuilds the text that the signature covers: the parameters sorted by name, joined without
// separators and without the signature itself. With vid 7, app_id 5 and some sig it is
// "app_id=5vid=7".
ISocialService::AuthParams Moimir::GetAuthParams() const {
    const auto members = app_params.Members();
    const std::map<std::string, Value> sorted(members.begin(), members.end());
    std::string signedText;
    for (const auto& [name, value] : sorted) {
        if (name != "sig") signedText += name + "=" + ToText(value);
    }
    return {{"mailru", UserId()}, {"signature", AuthSig()}, {"params", signedText}};
}

void Moimir::Login() {
    throw engine::Error("Moimir: Login is not implemented");
}
void Moimir::Logout() {
    throw engine::Error("Moimir: Logout is not implemented");
}
void Moimir::JoinGroup(const std::string&) {
    throw engine::Error("Moimir: JoinGroup is not implemented");
}

// --- Friends

void Moimir::FriendInvitationCallback(const std::string& result) {
    LogInfo("FriendInvitationCallback {0}", result);
    const Value invitation = Networks::ParseObject(result);
    if (invitation.IsNone()) return LogError("Moimir: the invitation result is not a JSON object");
    if (invitation.Has("data"))
        SocialSettings::ClaimInviteBonus(AnalyticsEnums::Action::GotViaMoimirInvitation);
}

// --- Page calls

Routine Moimir::callByCallbackAndParams(std::string functionName, Value parameters, Value& result) {
    // Limited in time because its caller keeps the waiting indicator on the screen. After a
    // timeout the result is none, which Decode passes through.
    co_await CallPage(std::move(functionName), parameters, result, Networks::kMaxBlockingSeconds);
    result = Decode(result);
}

// Each call registers one more listener. Without a page the action is never called, so a caller
// that waits for it needs a timeout.
void Moimir::callMailruByObjectMailruListenerAndCallback(std::string_view functionName,
                                                         const Value& paramsObject,
                                                         std::string_view mailruListenEvent,
                                                         Callback::Action action) {
    if (!page) return;
    page->CallAndListen(functionName, engine::WriteJson(paramsObject), mailruListenEvent,
                        Register(CallbackType::PERMANENT, std::move(action)));
}

// --- The stream

void Moimir::Post(std::string_view text, const engine::Image& image) {
    splashScreen->ShowWaitingIndicator(true);
    // The text is copied, since the view may be gone by the time the upload ends.
    const auto onSuccess = [this, text = std::string(text)](const std::string& imageUrl) {
        ReturnToPage();
        PostToStream(text, imageUrl);
    };
    const auto onFail = [this](const std::string& reason) {
        ReturnToPage();
        LogInfo("{0}", reason);
    };
    StartRoutine(UploadImage(image, onSuccess, onFail));
}

// Every way out calls exactly one of the two handlers, and both take the waiting indicator down. A
// new exit that calls neither would leave the screen blocked.
Routine Moimir::UploadImage(engine::Image img, TextCallback OnSuccess, TextCallback OnFail) {
    UploadResult upload;
    co_await SendImage("/upload/screenshot", "", std::move(img), upload);
    if (!upload.isSuccess) co_return OnFail("/upload/screenshot failed? result - " + upload.text);
    const std::string url = ToText(Networks::ParseObject(upload.text)["url"]);
    if (url.empty()) co_return OnFail("Empty img_url");

    Value event;
    co_await AddToAlbum(url, event);
    // No event within the time limit, as opposed to a dialog that the player closed.
    if (event.IsNone()) co_return OnFail("The page does not respond");
    if (event["status"].ToText() == "closed") co_return OnFail("Confirmation dialog closed by user");

    // The event names the new photo only by its pid, so its address is asked for separately; the
    // first record of the answer holds it.
    const Value parameters = Value::List({kAlbum, event["pid"]});
    Value photos;
    co_await callByCallbackAndParams("mailru.common.photos.get", parameters, photos);
    WebTools::LogToConsole(ToText(photos));
    const std::string source = ToText(photos[0]["src"]);
    source.empty() ? OnFail("img_url on mailru server is empty") : OnSuccess(source);
}

Routine Moimir::AddToAlbum(std::string url, Value& event) {
    // The listener stays registered and also receives the events of later uploads; the reply ignores those.
    Networks::Reply<Value> pending;
    const auto onEvent = [done = pending.Callback()](const Value& result, Callback& callback) {
        const Value fired = Decode(result);
        const std::string_view status = fired["status"].ToText();
        // Only these two statuses end the wait. Other events of the dialog pass by and leave the
        // reply pending.
        if (status != "uploadSuccess" && status != "closed") return;
        CallbackPool::Instance()->releasePermanentCallback(callback);
        done(fired);
    };
    callMailruByObjectMailruListenerAndCallback("mailru.common.photos.upload",
                                                Value::Table({{"url", url}, {"aid", kAlbum}}),
                                                "mailru.common.events.upload", onEvent);
    co_await pending.Arrival(Networks::kMaxBlockingSeconds);
    event = *pending;
}

void Moimir::PostToStream(const std::string& text, const std::string& imageUrl) {
    // With the text "Hi" and app_id 5 the post reads "Hi", a space, and the apps address ending in
    // "/5".
    const std::string gameUrl = Networks::MoimirAppsUrl() + "/" + AppParameter("app_id");
    const Value post = Value::Table(
        {{"title", Networks::kProductName}, {"text", text + " " + gameUrl}, {"img_url", imageUrl}});
    const auto onEvent = [](const Value& result, Callback& callback) {
        // "opened" only tells that the dialog is showing, so the outcome is still to come; any
        // other status is taken as final.
        if (ToText(Decode(result)["status"]) != "opened")
            CallbackPool::Instance()->releasePermanentCallback(callback);
    };
    callMailruByObjectMailruListenerAndCallback("mailru.common.stream.post", post,
                                                "mailru.common.events.streamPublish", onEvent);
}

void Moimir::ReturnToPage() {
    // Done before the test below, so that the indicator also goes away in a windowed game.
    splashScreen->ShowWaitingIndicator(false);
    // The network's dialogs are part of the page, which a full-screen game hides.
    if (!Graphics::Exists() || !Graphics::Current().IsFullScreen()) return;
    Graphics::Current().SetFullScreen(false);
    Graphics::Current().Resize(kWindowWidth, kWindowHeight);
}
