/*
 * Keeps the player's VK account, friends and groups on a phone, and posts and joins groups in the
 * player's name. Login, logout and share dialogs go through the static `VKSdk`, while data comes
 * from `VkApi` requests whose bodies are parsed here. A login, new or kept from an earlier run,
 * first forgets the old account and then loads the new one step by step, ending in `LoginSucceed`.
 * A failed request yields no records, so the steps after it still run.
 */
#include "game/socialnet/vk/VkMobile.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "game/hangar/HangarController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/records/Player.h"
#include "game/socialnet/NetworkSettings.h"
#include "game/socialnet/Networks.h"
#include "game/socialnet/SocialNetworkGroup.h"
#include "game/socialnet/SocialSettings.h"
#include "game/socialnet/vk/VKSdk.h"
#include "game/socialnet/vk/VkAndroidSdk.h"
#include "game/socialnet/vk/VkRequest.h"
#include "game/ui/localization/Localizer.h"
#include "game/util/JsonPrefs.h"

using namespace Vkontakte;
using engine::Routine;
using engine::Value;
using Networks::kProductName;

namespace {

constexpr int kFirstPostedLevel = 2;

// An error body has no "response", so the result is none, which the callers treat like an empty
// list.
Value ResponseOf(const std::string& body) {
    return Networks::ParseObject(body)["response"];
}

/// `response` stays none when VK reports an error or cannot be reached.
Routine Fetch(const VkRequest& request, Value& response) {
    return request.Start([&response](const std::string& body) { response = ResponseOf(body); });
}

VkUser ReadUser(const Value& record) {
    const JsonPrefs user(record);
    return {user.ValueString("id"), user.ValueString("first_name"), user.ValueString("last_name"),
            user.ValueString("photo_50")};
}

// Adds to what is there. The lists are emptied by `ForgetAccount` before a login fills them.
void AppendUsers(const Value& records, std::vector<VkUser>& users) {
    for (const Value& record : records.Items())
        users.push_back(ReadUser(record));
}

}  // namespace

ENGINE_MEMBERS(VkMobile, engine::Component) {
    members.Service(&VkMobile::profile);
    // Optional, so `sdk` may be null; `OnStart` checks it before building the bridge.
    members.OptionalService(&VkMobile::sdk);
    members.Service(&VkMobile::socialSettings);
}

void VkMobile::OnStart() {
    friends_to_invite.clear();
    if (!sdk || Networks::VkApiUrl().empty())
        return InitializationFinished(*this, SocialInitializationState::Error);
    settings = VkSettings::Load();
    // Owned by this component, whereas `VKSdk` merely refers to it.
    bridge = std::make_unique<VkontakteAndroid>(*sdk);
    // Comes before `VKSdk::initialize`, which throws without a bridge. The subscriptions stand in
    // between so that no event of the initialization is missed.
    VKSdk::SetBridge(*bridge);
    VKSdk::InitializationFinished.Add(this, &VkMobile::OnSdkInitialized);
    VKSdk::LoginSucceed.Add(this, &VkMobile::StartLogin);
    VKSdk::LoginFail.Add(this, &VkMobile::OnSdkLoginFail);
    VKSdk::LogoutSucceed.Add(this, &VkMobile::OnSdkLogout);
    VKSdk::initialize(settings->mobileAppId);
    // The SDK keeps the session across restarts, so a player may be logged in already without a
    // new login event.
    if (VKSdk::isLoggedIn()) StartLogin();
}

bool VkMobile::IsInitialized() const {
    return VKSdk::isInitialized();
}

// --- The account

bool VkMobile::IsLoggedIn() const {
    return VKSdk::isLoggedIn();
}

void VkMobile::Login() {
    VKSdk::login();
}

void VkMobile::Logout() {
    VKSdk::logout();
    LogoutSucceed();
}

void VkMobile::OnSdkLogout() {
    ForgetAccount();
    LogoutSucceed();
}

void VkMobile::ForgetAccount() {
    // Stopped first, or a load still under way could fill the cleared fields with the old
    // account's data.
    login.Stop();
    me.reset();
    player.reset();
    friends_app_users.clear();
    friends_to_invite.clear();
}

ISocialService::AuthParams VkMobile::GetAuthParams() const {
    // Empty until the player's own record has arrived, even if the SDK already reports a login.
    if (!me) return {};
    return {{"vkontakte", me->Id}};
}

void VkMobile::StartLogin() {
    // The SDK's report is queued, so the player may have logged out since.
    if (!IsLoggedIn()) return;
    // This may be another account, which must not inherit anything if a step fails.
    ForgetAccount();
    // Kept so that `ForgetAccount` can stop the loading.
    login = StartRoutine(LoadAccount());
}

Routine VkMobile::LoadAccount() {
    // Has to come before the friends, whose list ends with this record.
    co_await LoadMe();
    co_await LoadFriendsAppUsers();
    co_await LoadFriendsToInvite();
    co_await LoadGroups();
    if (me)
        player = VQ::Models::Player::Create(Platform(), me->Id, me->FirstName, me->LastName, me->AvatarUrl);
    else
        engine::LogError("VkMobile: the player's own record could not be loaded");
    // Raised even if steps failed. `player` is then unset if the own record is missing, and the
    // lists are empty where their request failed.
    LoginSucceed(*this);
}

Routine VkMobile::LoadMe() {
    // Names no user, so VK describes the owner of the token.
    const VkRequest request = VkApi::users().get({{"fields", "photo_50,city,verified"}});
    Value users;
    co_await Fetch(request, users);
    if (!users.Items().empty()) me = ReadUser(users[0]);
}

// --- Friends

Routine VkMobile::LoadFriendsAppUsers() {
    const VkRequest idsRequest = VkApi::friends().getAppUsers();
    Value ids;
    co_await Fetch(idsRequest, ids);
    // Without ids there is nobody to look up. The list stays empty, without the player's own
    // record as well.
    if (ids.Items().empty()) co_return;

    // The first reply holds bare ids; this request turns them into records with names and photos.
    const VkRequest usersRequest =
        VkApi::users().get({{"user_ids", Networks::JoinWithCommas(Networks::Texts(ids))},
                            {"fields", "photo_50, last_name, first_name"}});
    Value users;
    co_await Fetch(usersRequest, users);
    AppendUsers(users, friends_app_users);
    // The player goes last, and is added only if VK answered, so a failed request leaves the list
    // empty.
    if (me && !users.IsNone()) friends_app_users.push_back(*me);
}

Routine VkMobile::LoadFriendsToInvite() {
    const VkRequest request = VkApi::apps().getFriendsList(
        {{"fields", "photo_50"}, {"extended", "1"}, {"count", "500"}, {"type", "invite"}});
    Value friends;
    co_await Fetch(request, friends);
    // This response is an object with the records under "items", unlike the plain list from
    // `users.get`.
    AppendUsers(friends["items"], friends_to_invite);
}

ISocialService::UserIds VkMobile::GetFriendsAppUsersIds() {
    std::vector<std::string> ids;
    for (const VkUser& user : friends_app_users)
        ids.push_back(user.Id);
    // A new list on each call: one fetched earlier does not follow later changes.
    return ShareIds(std::move(ids));
}

void VkMobile::InviteFriend() {
    // Does nothing while there is no hangar controller.
    if (HangarController::Instance) HangarController::Instance->OpenFriendInviteWindow();
}

// --- The wall

std::string VkMobile::AppPageUrl() const {
    return engine::Format("{0}/app{1}", Networks::VkWebUrl(), settings->mobileAppId);
}

void VkMobile::Post(std::string_view text, const engine::Image& image) {
    VKSdk::ShowShareDialog(text, image, kProductName, AppPageUrl());
}

void VkMobile::PostNewLevelToWall() {
    const int level = profile->Level();
    // The pictures start with level 2, so level 2 uses index 0 and level 5 uses index 3.
    const Value& photoId = GameData::vkImagesLevels[level - kFirstPostedLevel];
    // A level without a picture id is not posted, and nothing is logged.
    if (!photoId.IsText()) return;
    VKSdk::ShowShareDialog(Localizer::GetText("textNewLevel", level), photoId.ToText(), kProductName,
                           AppPageUrl());
}

void VkMobile::PostAchievement(std::string_view achievement, std::string_view text) {
    // Looked up by the achievement's name. A missing picture is logged, and no dialog opens.
    const Value& photoId = GameData::vkImagesAchievements[achievement];
    if (!photoId.IsText())
        return engine::LogWarning("VkMobile: no picture for the achievement {0}", achievement);
    VKSdk::ShowShareDialog(text, photoId.ToText(), kProductName, AppPageUrl());
}

// --- Groups

Routine VkMobile::LoadGroups() {
    // Asks for both groups in one request, with the ids separated by a comma.
    const VkRequest request =
        VkApi::groups().getById({{"group_ids", settings->gameGroupId + "," + settings->vkGamingGroupId}});
    Value records;
    co_await Fetch(request, records);
    // Done after the reply, so the old groups stay available while the request runs. A failed
    // request leaves none.
    groups.clear();
    for (const Value& record : records.Items()) {
        const JsonPrefs group(record);
        const SocialNetworkGroupInfo info{Platform(), group.ValueString("id"), group.ValueString("name"),
                                          Networks::VkWebUrl() + "/" + group.ValueString("screen_name")};
        groups.push_back(
            std::make_shared<SocialNetworkGroup>(info, group.ValueBool("is_member"), *this, *profile));
    }
}

void VkMobile::JoinGroup(const std::string& id) {
    // `id` is captured by value because the reply arrives after this method has returned.
    StartRoutine(VkApi::groups().join({{"group_id", id}}).Start([this, id](const std::string& body) {
        // The response is a bare value and not an object, so the path "/" reads the root:
        // `{"response":1}` reports the group as joined, an error reports a failure.
        JsonPrefs(ResponseOf(body)).ValueBool("/") ? GroupJoined(id) : GroupJoinErrorOccured();
    }));
}

void VkMobile::UpdateSocialActivity() {
    // Once joining is on record, no further request is sent.
    if (Networks::HasDone(*profile, SocialAction::joined)) return;
    const VkRequest request = VkApi::groups().getById({{"group_ids", settings->gameGroupId}});
    StartRoutine(request.Start([this](const std::string& body) {
        const Value response = ResponseOf(body);
        engine::LogInfo("groups.getById response: {0}", engine::WriteJson(response));
        // The path means `is_member` of the first record, which is the game's group, as no other
        // was asked for. This also notices a player who joined outside the game.
        if (JsonPrefs(response).ValueBool("0/is_member"))
            socialSettings->ReportSocialActivity(SocialAction::joined);
    }));
}
