/*
 * Runs the player's Facebook session on top of the SDK client, from start-up to login, friends,
 * sharing and the game's page. OnStart leads to OnInitialized, and both a kept session and a new
 * login end in LoginCallback, which requests the name and reports success. Most requests are
 * asynchronous, so their handlers check the state again or fill in results that were handed out
 * earlier. The invitation and sharing dialogs first pass EnsureLoggedIn.
 */
#include "game/socialnet/facebook/Facebook.h"

#include <algorithm>

#include "engine/base/Bytes.h"
#include "engine/base/Log.h"
#include "engine/graphics/Image.h"
#include "game/app/HelpTools.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/records/Player.h"
#include "game/server/Manager.h"
#include "game/socialnet/Networks.h"
#include "game/socialnet/SocialNetworkGroup.h"
#include "game/socialnet/SocialSettings.h"
#include "game/socialnet/facebook/FacebookClient.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/ISplashScreen.h"
#include "game/util/JsonPrefs.h"

using engine::LogInfo;
using engine::LogWarning;
using engine::Value;
using SocialNetworks::Facebook;

namespace {

constexpr const char* kRequiredPermissions[] = {"gaming_profile", "email"};
constexpr const char* kOptionalPermission = "gaming_user_picture";

// A missing token fails the test. The optional permission is not looked at, so a player who
// declined it is not asked again at each start.
bool HasRequiredPermissions(const std::optional<FacebookAccessToken>& token) {
    return token && std::ranges::all_of(kRequiredPermissions, [&](const char* permission) {
               return std::ranges::count(token->permissions, permission) > 0;
           });
}

std::string PageUrl(const std::string& id) {
    return Networks::FacebookWebUrl() + "/" + id;
}

/// Empty, with the reason logged, when the upload has failed.
std::string UploadedUrl(const engine::WebRequest& upload) {
    // The causes are tested from the outside inwards, because a failed transfer can also look like
    // an empty or unreadable reply, and the log should name the first cause.
    const Value reply = Networks::ParseObject(upload.Body());
    if (upload.HasFailed())
        LogWarning("Facebook.Post: screenshot upload to server failed: {0}", upload.Error());
    else if (upload.Body().empty())
        LogWarning("Facebook.Post: server reply is empty");
    else if (reply.IsNone())
        LogWarning("Facebook.Post: can't deserialize server reply");
    else if (reply["url"].ToText().empty())
        LogWarning("Facebook.Post: server returned incorrect URL");
    else
        return std::string(reply["url"].ToText());
    return {};
}

// A cancelled dialog is logged by the first branch too, possibly with an empty error text.
void LogShareResult(const FacebookShareResult& result) {
    if (result.isCancelled || !result.error.empty())
        LogInfo("FB.FeedShare Error: {0}", result.error);
    else if (!result.postId.empty())
        LogInfo("FB.FeedShare postId: {0}", result.postId);
    else
        LogInfo("FB.FeedShare: success!");
}

}  // namespace

ENGINE_MEMBERS(FacebookBase, engine::Component) {
    members.Service(&FacebookBase::gameData);
    members.Service(&FacebookBase::profile);
    members.Service(&FacebookBase::socialSettings);
}

ENGINE_MEMBERS(SocialNetworks::Facebook, FacebookBase) {
    members.OptionalService(&Facebook::client);
    members.Service(&Facebook::splashScreen);
}

// --- Start-up

void Facebook::OnStart() {
    if (!client) return InitializationFinished(*this, SocialInitializationState::Error);
    // The client may be ready already; then it is not initialized a second time.
    if (client->IsInitialized()) return OnInitialized();
    client->Init(engine::Delegate<void()>(this, &Facebook::OnInitialized));
}

bool Facebook::IsInitialized() const {
    return client && client->IsInitialized();
}

void Facebook::OnInitialized() {
    InitializationFinished(*this, SocialInitializationState::Success);
    if (!IsLoggedIn()) return;
    // A kept session that lacks a required permission goes through the login dialog again; a
    // complete one continues as if the player had just logged in.
    HasRequiredPermissions(client->CurrentAccessToken()) ? LoginCallback() : Login();
}

// --- The account

std::vector<std::string> Facebook::AllPermissions() {
    std::vector<std::string> all(std::begin(kRequiredPermissions), std::end(kRequiredPermissions));
    all.emplace_back(kOptionalPermission);
    return all;
}

bool Facebook::IsLoggedIn() const {
    return client && client->IsLoggedIn();
}

// Needs a client. OnInitialized and EnsureLoggedIn come here only after they have found one.
void Facebook::Login() {
    client->LogInWithReadPermissions(AllPermissions(),
                                     engine::Delegate<void()>(this, &Facebook::LoginCallback));
}

// The SDK calls this after a refused login as well, so the outcome is read from the session first.
void Facebook::LoginCallback() {
    if (!IsLoggedIn()) {
        LoginFail();
        return LogWarning("Not logged in Facebook!!!");
    }
    client->GraphGet("/me?fields=first_name,last_name",
                     engine::Delegate<void(const FacebookResult&)>(this, &Facebook::OnName));
    // The page's id is among the server's options.
    if (GameData::ServerDataReceived()) CheckAppPage();
    // Outside the hangar the server's data may still arrive or be renewed, so the check is
    // repeated then. CheckAppPage replaces the list of groups, and a second run therefore adds no
    // duplicate.
    if (!gameData->IsHangarScene())
        subscriptions.Add(EventId::ServerDataReceived, {this, &Facebook::CheckAppPage});
    LoginSucceed(*this);
}

void Facebook::OnName(const FacebookResult& result) {
    // An error is only logged: while the session lasts, the player is still created from whatever
    // data came, so that Player is set.
    if (!result.error.empty()) LogWarning("Facebook.LoginCallback Error: {0}", result.error);
    if (!IsLoggedIn()) return;  // he has logged out meanwhile
    const JsonPrefs name(result.data);
    player = VQ::Models::Player::Create(Platform(), Uid(), name.ValueString("first_name"),
                                        name.ValueString("last_name"), AvatarUrl());
}

void Facebook::Logout() {
    client->LogOut();
    player.reset();
    // Comes last, so that listeners already find the session closed and no player.
    LogoutSucceed();
}

// False also when it has just opened the login. The caller's action is dropped, not resumed
// afterwards, and the player has to start it again.
bool Facebook::EnsureLoggedIn() {
    if (!IsInitialized()) return false;
    if (IsLoggedIn()) return true;
    Login();
    return false;
}

std::string Facebook::Uid() const {
    const auto token = client->CurrentAccessToken();
    return token ? token->userId : "";
}

std::string Facebook::AvatarUrl() const {
    const auto token = client->CurrentAccessToken();
    if (!token || token->userId.empty()) return {};
    // The address carries the access token in its query, so the rule against logging the token
    // applies to the whole address.
    return engine::Format("{0}/{1}/{2}/picture?type=square&access_token={3}",
                          Networks::FacebookGamingGraphUrl(), client->GraphApiVersion(), token->userId,
                          token->token);
}

ISocialService::AuthParams Facebook::GetAuthParams() const {
    // This test also covers a missing client, which the next line could not do without.
    if (!IsLoggedIn()) return {};
    return {{"facebook", Uid()}, {"fbApp", client->AppId()}};
}

// --- Friends

ISocialService::UserIds Facebook::GetFriendsAppUsersIds() {
    // The caller gets this list at once and the response fills it later. Shared ownership keeps it
    // alive for whichever side needs it longer, and the handler does not touch the service itself.
    // After an error the list stays empty.
    const auto ids = std::make_shared<std::vector<std::string>>();
    client->GraphGet("/me/friends", [ids](const FacebookResult& result) {
        if (!result.error.empty()) return LogWarning("Facebook: getting friends failed: {0}", result.error);
        ids->clear();
        for (const Value& user : result.data["data"].Items())
            ids->push_back(JsonPrefs(user).ValueString("id"));
    });
    return ids;
}

void Facebook::InviteFriend() {
    if (!EnsureLoggedIn()) return;
    client->AppRequest(Localizer::GetText("textVkInvitation"),
                       engine::Delegate<void(const FacebookResult&)>(this, &Facebook::OnInvitation));
}

void Facebook::OnInvitation(const FacebookResult& result) {
    if (!result.error.empty()) return LogWarning("Error while friends invite: {0}", result.error);
    if (!result.data.Has("to")) return LogInfo("Key 'to' not found in answer");
    const Value& invited = result.data["to"];  // a list of ids, or a text with commas between them
    // One filled form is enough: the text "12,34" and a list of 12 and 34 both pass, while an
    // empty text or an empty list ends here. The bonus is claimed once per dialog, however many
    // friends were picked.
    if (invited.ToText().empty() && invited.Items().empty()) return LogInfo("No one friend invited, cancel");
    SocialSettings::ClaimInviteBonus(AnalyticsEnums::Action::GotViaFacebookInvitation);
}

// --- The wall

void Facebook::Post(std::string_view, const engine::Image& image) {
    if (!EnsureLoggedIn()) return;
    // Encoded before the coroutine starts, which then owns its copy of the bytes, so the caller's
    // image need not outlive this call.
    const std::vector<std::byte> jpeg = engine::EncodeJpeg(image);
    StartRoutine(UploadAndShare(std::string(engine::AsText(jpeg))));
}

// The share dialog takes a link and not an image, so the screenshot first has to get an address on
// the game server.
engine::Routine Facebook::UploadAndShare(std::string jpeg) {
    Http::Manager& http = *Http::Manager::Instance;
    auto upload = engine::WebRequest::Post(
        http.CurrentServer() + "/upload/fb",
        std::vector<engine::WebPart>{{"token", http.SessionToken()},
                                     {"image", std::move(jpeg), "screenshot.jpg", "image/jpeg"}});
    splashScreen->ShowWaitingIndicator(true);
    upload.Send();
    co_await engine::Until([&] { return upload.IsDone(); });
    // Reached after a failed upload too; otherwise the indicator would stay on the screen.
    splashScreen->ShowWaitingIndicator(false);
    if (const std::string url = UploadedUrl(upload); !url.empty()) client->FeedShare(url, LogShareResult);
}

// --- The game's page

void Facebook::CheckAppPage(EventId, EventInfo*) {
    const std::string id = Networks::GameGroupId("fb");
    if (id.empty()) return;
    const SocialNetworkGroupInfo info{Platform(), id, engine::Format("{0} App Page", Networks::kProductName),
                                      PageUrl(id)};
    groups = {std::make_shared<SocialNetworkGroup>(info, false, *this, *profile)};
}

void Facebook::JoinGroup(const std::string& id) {
    // Raised before the browser opens, as that is what takes the focus away.
    isAppPageOpened = true;
    HelpTools::OpenURL(PageUrl(id));
}

void Facebook::OnFocus(bool focused) {
    // The loss of focus after JoinGroup is taken as the page having opened. The exchange lowers
    // the flag, so one opening is counted once and other focus changes do nothing.
    if (!focused && std::exchange(isAppPageOpened, false)) UpdateSocialActivity();
}

void Facebook::UpdateSocialActivity() {
    const std::string id = Networks::GameGroupId("fb");
    if (id.empty()) return;
    GroupJoined(id);
    // The group is marked as joined on each call, but the server is told only while the profile
    // does not have the action on record.
    if (!Networks::HasDone(*profile, SocialAction::joined))
        socialSettings->ReportSocialActivity(SocialAction::joined);
}
