/*
 * Runs the Odnoklassniki SDK for the phone version: log-in, token renewal, friends, the game's
 * group and dialogs. Once the SDK is ready with a saved session, or the player has logged in,
 * StartInit launches the Init coroutine, which loads user, permissions, friends and group one
 * after another and then announces the log-in. From then on OnFrame renews the access token when
 * it has expired. The permission found by Init decides whether friends and groups are loaded and
 * whether invitations and image posts open.
 */
#include "game/socialnet/odnoklassniki/OkMobile.h"

#include "engine/base/DateTime.h"
#include "engine/base/Log.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/UIRect.h"
#include "engine/scene/SceneObject.h"
#include "game/app/HelpTools.h"
#include "game/model/IProfile.h"
#include "game/model/records/Player.h"
#include "game/socialnet/NetworkSettings.h"
#include "game/socialnet/Networks.h"
#include "game/socialnet/SocialNetworkGroup.h"
#include "game/socialnet/SocialSettings.h"
#include "game/ui/localization/Localizer.h"
#include "game/util/JsonPrefs.h"

using engine::Routine;
using Networks::Reply;
using SocialNetworks::OkMobile;
using Completion = engine::Delegate<void(bool)>;

namespace {

constexpr int kDialogCanvasOrder = 1000;  // above all of the game's screens

// The reply is a list and its first record decides: [{"status":"ACTIVE"}] gives true, while an
// empty list yields "UNKNOWN" and so false.
bool IsMember(const std::string& userGroups) {
    return IsOkGroupMember(JsonPrefs(userGroups).ValueString("/0/status", "UNKNOWN"));
}

// The last part may be a short name, as GetGroupsInfo passes, or the group's id, as JoinGroup
// passes.
std::string GroupUrl(const std::string& name) {
    return Networks::OkWebUrl() + "/group/" + name;
}

}  // namespace

ENGINE_MEMBERS(SocialNetworks::OkMobile, engine::Component) {
    // The client alone may be absent, so the entry points that can run without it check for null.
    members.OptionalService(&OkMobile::client);
    members.Service(&OkMobile::profile);
    members.Service(&OkMobile::socialSettings);
}

// --- Start-up and log-in

void OkMobile::OnCreate() {
    settings = OdnoklassnikiSettings::Load();
}

void OkMobile::OnStart() {
    if (!client) return OnClientInitialized(false);
    client->Init(Completion(this, &OkMobile::OnClientInitialized));
}

void OkMobile::OnClientInitialized(bool isSuccess) {
    using enum SocialInitializationState;
    // With a saved session, Init reports the end of initialization itself, after the user's data
    // has arrived. Otherwise it is reported at once and the player has to log in.
    if (isSuccess && client->IsLoggedIn()) return StartInit();
    InitializationFinished(*this, isSuccess ? Success : Error);
}

void OkMobile::Login() {
    if (!client) return LoginFail();
    client->Auth(Completion(this, &OkMobile::OnAuthorized));
}

void OkMobile::OnAuthorized(bool isSuccess) {
    isSuccess ? StartInit() : LoginFail();
}

void OkMobile::Logout() {
    // Stopped first, so that a start-up still waiting for replies cannot announce a log-in after
    // the log-out.
    init.Stop();
    if (client) client->Logout();
    isLoggedIn = false;
    LogoutSucceed();
}

void OkMobile::StartInit() {
    // A second log-in replaces a start-up still under way; two at once would both write the same
    // fields.
    init.Stop();
    init = StartRoutine(Init());
}

Routine OkMobile::Init() {
    RefreshToken();
    // The requests below need a valid token. The flag also clears when the renewal fails, so this
    // wait ends with the SDK's answer either way.
    co_await engine::Until([this] { return !isTokenRefreshing; });
    co_await LoadMyInfo();
    co_await CheckPermission("VALUABLE_ACCESS", hasValuableAccessPermission);
    bool hasPhotoPermission = false;
    co_await CheckPermission("PHOTO_CONTENT", hasPhotoPermission);
    if (hasValuableAccessPermission) {
        co_await GetFriends();
        co_await GetGroupsInfo();
    }
    player = VQ::Models::Player::Create(Platform(), me.uid, me.firstName, me.lastName, me.smallPictureUrl);
    InitializationFinished(*this, SocialInitializationState::Success);
    // Set only now, so OnFrame leaves the token alone during start-up, where the first line of
    // Init takes care of it.
    isLoggedIn = true;
    LoginSucceed(*this);
}

Routine OkMobile::LoadMyInfo() {
    const Reply<OkUser> user;
    client->GetCurrentUser(user.Callback());
    co_await user.Arrival();
    // Must be compared before `me` is overwritten. The same user logging in again keeps the lists
    // until new ones arrive.
    if ((*user).uid != me.uid) {  // another account inherits nothing
        friendsAppUsers = ShareIds({});
        allSocialGroups.clear();
    }
    me = *user;
}

// The reference is written after a wait, so its target must outlive the routine. Init ensures this
// by awaiting it, for the field as well as for its own local variable.
Routine OkMobile::CheckPermission(std::string permission, bool& isGranted) {
    const Reply<std::string> body;
    client->Api("users.hasAppPermission", {{"ext_perm", permission}}, body.Callback());
    co_await body.Arrival();
    // The reply is a bare JSON value, not an object, so the root itself is read.
    isGranted = JsonPrefs(*body).ValueBool("/");
}

// --- The access token

void OkMobile::OnFrame() {
    if (isLoggedIn) RefreshToken();
}

void OkMobile::RefreshToken() {
    if (isTokenRefreshing || !client->IsInitialized()) return;
    // With an expiry of 1000, nothing happens at 1000 seconds; renewal starts once the clock is
    // past it.
    if (client->AccessTokenExpiresAt() >= engine::DateTime::UtcNow().ToUnix()) return;
    isTokenRefreshing = true;
    // Builds the completion for either kind of renewal. It holds a handle instead of `this`, since
    // the component may be gone when the SDK answers.
    const auto finish = [self = engine::Handle(this)](const char* operation) {
        return [=](bool isSuccess) {
            engine::LogInfo("{0} success:{1}", operation, isSuccess ? "True" : "False");
            if (self) self->isTokenRefreshing = false;
        };
    };
    // While the refresh token is valid it is enough to renew the access token; otherwise the whole
    // authorization is renewed.
    if (client->IsRefreshTokenValid())
        client->RefreshAccessToken(finish("RefreshAccessToken"));
    else
        client->RefreshOAuth(finish("RefreshOAuth"));
}

// --- Friends and the group

Routine OkMobile::GetFriends() {
    const Reply<std::string> all, appUsers;
    client->Api("friends.get", {}, all.Callback());
    co_await all.Arrival();
    client->Api("friends.getAppUsers", {}, appUsers.Callback());
    co_await appUsers.Arrival();
    const engine::Value response = Networks::ParseObject(*appUsers);
    // A reply without "uids", such as an error, leaves the list as it was.
    if (response.Has("uids")) friendsAppUsers = ShareIds(Networks::Texts(response["uids"]));
}

Routine OkMobile::GetGroupsInfo() {
    const Reply<std::string> groups, userGroups;
    client->Api("group.getInfo", {{"uids", settings->gameGroupId}, {"fields", "uid,name,shortname"}},
                groups.Callback());
    co_await groups.Arrival();
    client->Api("group.getUserGroupsByIds", {{"uids", me.uid}, {"group_id", settings->gameGroupId}},
                userGroups.Callback());
    co_await userGroups.Arrival();
    const JsonPrefs group(*groups);
    const SocialNetworkGroupInfo info{Platform(), group.ValueString("/0/uid"), group.ValueString("/0/name"),
                                      GroupUrl(group.ValueString("/0/shortname"))};
    // Replaces the whole list, so repeated start-ups do not add the group twice.
    allSocialGroups = {std::make_shared<SocialNetworkGroup>(info, IsMember(*userGroups), *this, *profile)};
}

void OkMobile::JoinGroup(const std::string&) {
    HelpTools::OpenURL(GroupUrl(settings->gameGroupId));
}

void OkMobile::UpdateSocialActivity() {
    if (!client || Networks::HasDone(*profile, SocialAction::joined)) return;
    // The rewarded group is the one in the server's options, which need not be the one in the settings.
    client->Api("group.getUserGroupsByIds", {{"group_id", Networks::GameGroupId("ok")}, {"uids", me.uid}},
                engine::Delegate<void(std::string)>(this, &OkMobile::OnMembership));
}

void OkMobile::OnMembership(std::string body) {
    engine::LogInfo("group.getUserGroupsByIds response: {0}", body);
    if (IsMember(body)) socialSettings->ReportSocialActivity(SocialAction::joined);
}

// --- Dialogs

OkDialogHost OkMobile::CreateCanvas() const {
    auto& canvas = engine::SceneObject::Create("Canvas");
    canvas.Add<engine::UIRect>();
    canvas.Add<engine::Canvas>().SetOrder(kDialogCanvasOrder);
    canvas.Add<engine::CanvasScaler>();
    // Either callback removes the layer. The handle turns empty once it is destroyed, so a second
    // call does nothing.
    const auto destroy = [layer = engine::Handle(canvas)] {
        if (layer) layer->Destroy();
    };
    return {canvas, destroy, destroy};
}

void OkMobile::InviteFriend() {
    // Only a request through the client can set this permission, so no separate null check is
    // needed.
    if (hasValuableAccessPermission)
        client->OpenInviteDialog(CreateCanvas(), Localizer::GetText("textVkInvitation"));
}

void OkMobile::PostNewLevelToWall() {
    const int level = profile->Level();
    // At level 5 the picture's id is "level/5", and its address ends in "level/5.png".
    ShowShareDialog(Localizer::GetText("textNewLevel", level), engine::Format("level/{0}", level));
}

void OkMobile::PostAchievement(std::string_view achievement, std::string_view text) {
    ShowShareDialog(text, engine::Format("achievements/{0}", achievement));
}

void OkMobile::ShowShareDialog(std::string_view text, const std::string& pictureId) {
    if (!client) return;
    const OkAppAttachment app{.text = std::string(text),
                              .pictureUrl = settings->baseUrlForPostImages + pictureId + ".png",
                              .pictureMark = pictureId,
                              .pictureTitle = std::string(Networks::kProductName),
                              .actionText = Networks::OkWebUrl() + "/game/" + client->AppId(),
                              .actionMark = " "};
    // Kept in a variable so that the handler below can still remove the layer. If opening fails,
    // the SDK may not call back, and the empty canvas would stay above the game.
    const OkDialogHost host = CreateCanvas();
    try {
        client->OpenPublishDialog(host, {.text = app.text, .app = app});
    } catch (const std::exception& failure) {
        engine::LogWarning("{0}", failure.what());
        host.onClosed();
    }
}

void OkMobile::ShowShareDialog(std::string_view text, const engine::Image& picture) {
    if (hasValuableAccessPermission)
        client->OpenPublishDialog(CreateCanvas(), {.text = std::string(text), .photo = picture});
}
