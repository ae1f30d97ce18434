// The social networks in the real game, against the real game server.
#include <gmock/gmock.h>

#include "engine/base/Bytes.h"
#include "engine/base/Json.h"
#include "engine/base/tests/LogRecorder.h"
#include "engine/graphics/Image.h"
#include "engine/scene/World.h"
#include "game/app/LoggerStage.h"
#include "game/hangar/HangarController.h"
#include "game/model/IProfile.h"
#include "game/model/records/Player.h"
#include "game/playtest/Playtest.h"
#include "game/playtest/ScriptedNetworks.h"
#include "game/ports/IHangarController.h"
#include "game/server/Manager.h"
#include "game/services/avatars/AvatarsGetter.h"
#include "game/services/tests/shared/RecordingBrowser.h"
#include "game/socialnet/Networks.h"
#include "game/socialnet/SocialNetworkGroup.h"
#include "game/socialnet/SocialPrice.h"
#include "game/socialnet/SocialSettings.h"
#include "game/socialnet/facebook/DeepLinks.h"
#include "game/socialnet/myworld/Moimir.h"
#include "game/socialnet/odnoklassniki/Odnoklassniki.h"
#include "game/socialnet/vk/VKManager.h"
#include "game/socialnet/vk/VKSdk.h"
#include "game/socialnet/vk/VkMobile.h"
#include "game/start/Application.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/UIFrame.h"

using engine::ParseJson;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;

namespace {

// Gold that the server pays for linking an account and for joining the group. The tests compare
// differences from the gold held before, so the player's starting sum doesn't matter.
constexpr int kLinkReward = 7, kGroupReward = 10;
// The scripted Facebook client files pending Graph requests under their path, so this text must
// match what the game asks for, character by character, or the lookup with at() fails.
constexpr const char* kNameRequest = "/me?fields=first_name,last_name";

// Drives a real client through a playtest while the VK and Facebook SDKs are scripted. A test
// first sets up the scripts (kept session, answers, failures), then launches the game with Start()
// or a playtest command, and then plays the SDK's part by calling the stored dialogs and requests.
// The script has to be ready before the launch, because a kept session is used during the start.
struct NetworksTest : testing::Test {
    NetworksTest() {
        // The callback is stored on the client and runs for a launch, not here. It is used again
        // after Quit(), so a test that clears or replaces extraBindings changes which networks the
        // next launch finds.
        client.extraBindings.push_back([this](engine::Container& container) {
            container.Bind<IVkAndroidSdk>().Instance(vk);
            container.Bind<IFacebookClient>().Instance(facebook);
        });
        // The group and photo ids that later expectations name: a player at level 3 is expected to
        // share photo3, the achievement Ace photoAce, and the Facebook group is "page".
        test.GetServers().SetData("options", "SocialSettings", ParseJson(R"({"groups": {"fb": "page"},
            "vkImages": {"levels": ["photo2", "photo3"], "achievements": {"Ace": "photoAce"}}})"));
    }
    void TearDown() override {
        // An error that a test provokes on purpose has to be announced with AllowError, or it
        // fails the test here.
        EXPECT_THAT(client.TakeErrors(), IsEmpty());
        for (const char* secret : {"vk-token", "fb-token"})
            EXPECT_FALSE(log.Contains(secret)) << secret;
        // The session token is read from the running game's server manager, so a test that has
        // quit skips this last check. The access tokens above are checked either way.
        if (!client.IsRunning()) return;
        EXPECT_FALSE(log.Contains(Http::Manager::Instance->SessionToken()));
    }

    /// The seconds for which the networks hold up the start.
    double Start() {
        test.Run("launch");
        // See TearDown.
        client.Get<VQ::Logger::LogsManager>().GetChannel("http")->level = VQ::LogLevel::Verbose;
        // The clock stops as soon as the networks let the start go on. Loading the hangar comes
        // afterwards, in WaitUntilLoaded, and is not counted.
        const double begin = test.Time();
        EXPECT_TRUE(client.RunUntil([] { return Social().AfterWebPlatformDefinedSended(); }));
        const double seconds = test.Time() - begin;
        client.WaitUntilLoaded();
        return seconds;
    }
    // Waits for the reload that follows a log-in or log-out. Both steps are needed: the flag is
    // still down just after the log-in, so waiting only for it to be down would succeed before the
    // reload had even been requested. A failed ASSERT leaves only this helper, not the calling
    // test.
    void AwaitReload() {
        ASSERT_TRUE(client.RunUntil([] { return SocialSettings::IsHangarReloadRequired; }));
        ASSERT_TRUE(client.RunUntil([] { return !SocialSettings::IsHangarReloadRequired; }));
        client.WaitUntilLoaded();
    }
    static SocialSettings& Social() { return *SocialSettings::Instance; }
    static ISocialService& Current() { return Social().GetSocialService(); }
    // The index relies on the order in which the game offers the networks, VK before Facebook. It
    // holds only while both SDKs are bound.
    static ISocialService& Vk() { return *Social().AvailableSocialServices().at(0); }
    static ISocialService& Facebook() { return *Social().AvailableSocialServices().at(1); }
    IProfile& Profile() { return client.Get<IProfile>(); }

    // Members are destroyed in reverse order, so the scripted SDKs and the API outlive the client
    // that calls them. The API must also precede the settings, which take its URL, and the
    // settings must precede the playtest, so that they are in force when it is built.
    ScriptedVkSdk vk;
    ScriptedVkApi api;
    ScriptedFacebookClient facebook;
    ScopedSetting apiUrl{"VELLOA_VK_API", api.Url()}, webUrl{"VELLOA_VK_WEB", "https://vk.example"};
    ScopedSetting facebookUrl{"VELLOA_FACEBOOK_WEB", "https://facebook.example"};
    engine::LogRecorder log;
    RecordingBrowser browser;
    playtest::Playtest test;
    playtest::Client& client = test.Host();
};

TEST_F(NetworksTest, TheStartWaitsOnlyForANetworkThatStaysSilent) {
    // The client never answers, so the start has to go on by its own timeout. VK has no kept
    // session here and adds no wait.
    facebook.isSilent = true;
    EXPECT_NEAR(Start(), SocialSettings::kStartTimeout, 1);
    EXPECT_FALSE(SocialSettings::IsLoggedIn());

    client.Quit();
    // With the bindings gone, the second launch finds no network at all, so there is nothing to
    // wait for.
    client.extraBindings.clear();
    EXPECT_LT(Start(), 1);
    EXPECT_THAT(Social().AvailableSocialServices(), IsEmpty());
}

TEST_F(NetworksTest, VkLogInLinksTheAccountAndLogOutForgetsIt) {
    EXPECT_LT(Start(), 1);
    const auto gold = Profile().Gold();
    Vk().Login();
    // A refused log-in must leave the player logged out and still able to try again, which the
    // next log-in shows.
    vk.loginDialog.onAccessDenied();
    client.Run(0.5);
    EXPECT_FALSE(SocialSettings::IsLoggedIn());

    Vk().Login();
    vk.Accept();
    vk.Accept();  // an SDK that reports twice
    AwaitReload();
    ASSERT_TRUE(SocialSettings::PlatformVkontakte());
    EXPECT_THAT(Current().GetAuthParams(), ElementsAre(Pair("vkontakte", "123")));
    EXPECT_EQ(Current().Player()->Social->FirstName, "Anna");
    // The player's own id, 123, follows the two friends. When the own record can't be loaded, as
    // in the test of the failing API, the list ends after 8.
    EXPECT_THAT(*Current().GetFriendsAppUsersIds(), ElementsAre("7", "8", "123"));
    EXPECT_EQ(VkMobile::FriendsToInvite().at(0).FirstName, "Boris");
    EXPECT_EQ(Current().AllSocialGroups().at(0)->Info.Url, "https://vk.example/tanks");
    // A single element also proves that the doubled report led to just one loading of the friends.
    // The token travels in the request's form, and TearDown checks that it stays out of the log.
    EXPECT_THAT(api.Requests("friends.getAppUsers"), ElementsAre("access_token=vk-token&v=5.73"));
    EXPECT_EQ(Profile().Gold(), gold + kLinkReward);

    Vk().Logout();
    AwaitReload();
    EXPECT_EQ(Current().Platform(), SocialPlatform::Undefined);
    EXPECT_THAT(Vk().GetAuthParams(), IsEmpty());
    EXPECT_THAT(VkMobile::FriendsToInvite(), IsEmpty());

    // The SDK may still report a token for the session just closed. Taking it would log the player
    // in again against their wish.
    vk.loginDialog.onReceiveNewToken();  // a late report
    client.Run(1);
    EXPECT_FALSE(SocialSettings::IsLoggedIn());
}

TEST_F(NetworksTest, AKeptVkSessionSurvivesAFailingApi) {
    // The first step is given up; the second succeeds at its last attempt.
    client.AllowError("own record could not be loaded");
    vk.hasSession = true;
    // A step makes five attempts. Nine failures therefore use up all five of the first step, the
    // own record, and the first four of the second, friends.getAppUsers, whose fifth request
    // succeeds. That is why five requests are counted below.
    api.Fail(9);
    api.Respond("apps.getFriendsList", "<html>");
    api.Respond("groups.getById", R"({"error":{"error_code":5}})");
    EXPECT_NEAR(Start(), 11, 3);
    ASSERT_TRUE(SocialSettings::PlatformVkontakte());
    // The player counts as logged in, but the own id comes with the record that failed to load, so
    // there is nothing to send for the account. For the same reason the friends below lack 123.
    EXPECT_THAT(Current().GetAuthParams(), IsEmpty());
    EXPECT_THAT(api.Requests("friends.getAppUsers"), SizeIs(5));
    EXPECT_THAT(*Current().GetFriendsAppUsersIds(), ElementsAre("7", "8"));
    EXPECT_THAT(Current().AllSocialGroups(), IsEmpty());
}

TEST_F(NetworksTest, AVkApiThatNeverRespondsHoldsUpNeitherTheStartNorABattleNorQuitting) {
    vk.hasSession = true;
    api.Hang();
    client.maxWebWait = 0.02;  // one request is always pending
    EXPECT_NEAR(Start(), SocialSettings::kStartTimeout, 1);
    // A kept session alone doesn't count as a log-in: the start goes on without VK when its API is
    // silent.
    EXPECT_FALSE(SocialSettings::IsLoggedIn());
    test.Run("include parts/enter-battle\nquit");
}

TEST_F(NetworksTest, VkIsOfferedOnlyInRussianAndASilentLogInEndsItsWait) {
    // Replaces the fixture's bindings, so Facebook is absent and the log-in button depends on VK
    // alone.
    client.extraBindings = {
        [this](engine::Container& container) { container.Bind<IVkAndroidSdk>().Instance(vk); }};
    test.Run(R"(
        start
        expect no SocialLogin
    )");
    client.Get<ILocalizer>().SetLanguage(LocalizationLanguage::Russian);
    test.Run("tap SocialLogin\ntap Vkontakte/Login");
    // The first log-in gets no answer. After the longest blocking time its wait must have ended,
    // or the second tap could not start a new log-in.
    client.Get<UIFrame>().CloseCurrentWindow();
    client.Run(Networks::kMaxBlockingSeconds);
    test.Run("tap SocialLogin\ntap Vkontakte/Login");
    vk.Accept();
    AwaitReload();
    EXPECT_TRUE(SocialSettings::PlatformVkontakte());
}

TEST_F(NetworksTest, AVkInvitationPaysOnlyWhenItWasSentOrAwaitsConfirmation) {
    client.AllowError("VK Invite Request Error Log");
    vk.hasSession = true;
    Start();
    Vk().InviteFriend();
    // Scripts the answer, taps the invitation and reports whether it was paid, which shows in the
    // bonus being no longer available. A paid invitation uses the bonus up, so the unpaid cases
    // have to come first.
    const auto invite = [&](const std::string& response) {
        api.Respond("apps.sendRequest", response);
        test.Run("tap FriendToInviteRow/Invite\nwait 7");
        return !SocialSettings::IsBonusForInviteAvailable();
    };
    EXPECT_FALSE(invite("<html>"));
    // VK repeats the request's parameters in its error, the token among them. The error is logged,
    // and TearDown fails if the token went along with it.
    EXPECT_FALSE(invite(R"({"error":{"error_code":5,"request_params":[{"value":"vk-token"}]}})"));
    // Five failures use up all the attempts, so the good answer scripted next is never reached and
    // nothing is paid.
    api.Fail(5);
    EXPECT_FALSE(invite(R"({"response":1})"));
    // Error 17 asks the player to confirm on a page. It counts as sent only if that page belongs
    // to VK's own web address.
    const auto confirmAt = [&](const std::string& page) {
        return invite(R"({"error":{"error_code":17,"redirect_uri":")" + page + "\"}}");
    };
    for (const char* foreign :
         {"http://vk.example/confirm", "https://notvk.example/", "https://vk.example:1@evil.example/",
          R"(https://evil.example\\.vk.example/)"})
        EXPECT_FALSE(confirmAt(foreign)) << foreign;
    // A subdomain of VK's host is accepted, and the confirmation page opens in the browser.
    EXPECT_TRUE(confirmAt("https://m.vk.example/confirm"));
    EXPECT_EQ(browser.TakeUrl(), "https://m.vk.example/confirm");
    EXPECT_EQ(Form(api.Requests("apps.sendRequest").back())["user_id"], "9");
}

TEST_F(NetworksTest, TheResultOfABattleIsShared) {
    vk.hasSession = true;
    test.Run(R"(
        include parts/no-bots
        start
        include parts/enter-battle
        wait fighting = 0 within 320
        tap BattleStatTable/Share
        tap BattleStatTable/End
        tap AfterBattleStatistic/Share
        wait 0.5
    )");
    // Two taps on Share, one in the battle's table and one in the statistics after it, give two
    // shares in that order. The ASSERT protects the indexing below.
    ASSERT_THAT(vk.shares, SizeIs(2));
    EXPECT_EQ(vk.shares[0].text, test.Evaluate("@textBattleRatingPost"));
    EXPECT_EQ(vk.shares[1].text, test.Evaluate("@textBattleStatisticPost"));
}

TEST_F(NetworksTest, VkGroupsPostsAndInvitations) {
    vk.hasSession = true;
    // Set before the start, as the level decides which photo PostNewLevelToWall shares below.
    test.Run("level 3");
    Start();
    const auto gold = Profile().Gold();

    // The events take plain function pointers, so the handlers can't capture and need a static
    // list. It is cleared because a static keeps its content when the test is repeated in the same
    // process.
    static std::vector<std::string> outcomes;
    outcomes.clear();
    Vk().GroupJoined.Add(+[](const std::string& id) { outcomes.push_back(id); });
    Vk().GroupJoinErrorOccured.Add(+[] { outcomes.emplace_back("refused"); });
    for (const char* response : {R"({"response":0})", R"({"error":{}})", R"({"response":1})"}) {
        api.Respond("groups.join", response);
        // Waits for one outcome before the next answer is scripted, since a new answer for the
        // same method would otherwise reach the earlier request. Only the response 1 counts as
        // joined.
        const std::size_t before = outcomes.size();
        Vk().JoinGroup("50");
        client.RunUntil([&] { return outcomes.size() > before; });
    }
    EXPECT_THAT(outcomes, ElementsAre("refused", "refused", "50"));

    EXPECT_THAT(Profile().SocialActivity(), IsEmpty());
    api.Respond("groups.getById", R"({"response":[{"id":50,"is_member":1}]})");
    Vk().UpdateSocialActivity();
    // Two updates in a row may both find the membership. The activity must still be recorded once
    // and the gold paid once; the extra second below gives a second report time to show up.
    Vk().UpdateSocialActivity();
    client.RunUntil([&] { return !Profile().SocialActivity().empty(); });
    client.Run(1);
    EXPECT_THAT(Profile().SocialActivity(), ElementsAre(SocialAction::joined));
    EXPECT_EQ(Profile().Gold(), gold + kGroupReward);

    Vk().PostNewLevelToWall();
    // An achievement without a photo on the server is skipped, so four posts give three shares.
    Vk().PostAchievement("Unknown", "nothing");
    Vk().PostAchievement("Ace", "ace");
    Vk().Post("look", engine::Image(2, 2));
    ASSERT_THAT(vk.shares, SizeIs(3));
    EXPECT_EQ(vk.shares[0].photoId, "photo3");
    EXPECT_EQ(vk.shares[1].photoId, "photoAce");
    EXPECT_THAT(vk.shares[2].pngAsBase64, testing::StartsWith("iVBOR"));

    client.AllowError("onComplete listener");
    Vkontakte::VKSdk::SendRequest(
        "9", [] { SocialSettings::ClaimInviteBonus(AnalyticsEnums::Action::GotViaVKAndroidInvitation); },
        [](int) { FAIL(); });
    // Sending the request claims nothing yet; the bonus goes only when the SDK reports completion.
    ASSERT_TRUE(SocialSettings::IsBonusForInviteAvailable());
    vk.request.onComplete();
    vk.request.onComplete();  // a second claim would be refused, with an error
    EXPECT_TRUE(client.RunUntil([] { return !SocialSettings::IsBonusForInviteAvailable(); }));
}

TEST_F(NetworksTest, AvatarsComeFromTheUrlThatTheServerReturns) {
    // The server fills in the network and the user id: for VK user 1 the address ends in
    // /method/vk-1, which the scripted API serves as its method "vk-1".
    const ScopedSetting avatarUrl{"VELLOA_AVATAR_URL", api.Url() + "/method/{0}-{1}"};
    const std::vector<std::byte> png = engine::EncodePng(engine::Image(4, 4));
    api.Respond("vk-1", std::string(engine::AsText(png)));
    api.Respond("vk-2", "no picture");
    Start();

    std::map<std::string, bool> hasPicture;
    std::vector<std::string> urls;
    // The first two ids are unusable, one for its path characters and one for being empty, and
    // lead to neither callback. The last two get a URL, and "2" ends with a null picture because
    // its data is no image.
    for (const std::string uid : {"../1", "", "1", "2"}) {
        client.Get<AvatarsGetter>().LoadAvatar(
            SocialPlatform::Vkontakte, uid, [&](const std::string& url) { urls.push_back(url); },
            [&, uid](const auto& picture) { hasPicture[uid] = picture != nullptr; });
    }
    client.RunUntil([&] { return hasPicture.size() == 2; });
    EXPECT_THAT(urls, testing::UnorderedElementsAre(api.Url() + "/method/vk-1", api.Url() + "/method/vk-2"));
    EXPECT_THAT(hasPicture, ElementsAre(Pair("1", true), Pair("2", false)));
}

TEST_F(NetworksTest, FacebookAsksAgainForMissingPermissionsAndRewardsOnce) {
    Start();
    const auto gold = Profile().Gold();
    Facebook().Post("", engine::Image(2, 2));  // starts the log-in instead
    facebook.loginDialog();                    // cancelled
    EXPECT_FALSE(SocialSettings::IsLoggedIn());

    facebook.Accept();
    facebook.Accept();
    AwaitReload();
    EXPECT_THAT(Current().GetAuthParams(),
                testing::UnorderedElementsAre(Pair("facebook", "456"), Pair("fbApp", "77")));
    EXPECT_EQ(Current().AllSocialGroups().at(0)->Info.Id, "page");
    client.RunUntil([&] { return !Profile().SocialActivity().empty(); });
    EXPECT_EQ(Profile().Gold(), gold + kLinkReward + kGroupReward);
    // The post that started the log-in is dropped, not shared afterwards.
    EXPECT_THAT(facebook.sharedLinks, IsEmpty());
    EXPECT_EQ(facebook.appLinkQueries, 1);

    client.Quit();
    // The relaunch finds a session that lacks a permission. The game must ask again for the full
    // list and not treat the player as logged in meanwhile.
    facebook.session->permissions = {"gaming_profile"};
    facebook.askedPermissions.clear();
    test.Run("launch");
    client.RunUntil([&] { return !facebook.askedPermissions.empty(); });
    EXPECT_THAT(facebook.askedPermissions, ElementsAre("gaming_profile", "email", "gaming_user_picture"));
    EXPECT_FALSE(SocialSettings::IsLoggedIn());
    client.Quit();  // it has no session token yet
}

TEST_F(NetworksTest, AKeptFacebookSessionSharesAScreenshotAndListsFriends) {
    facebook.session = FacebookAccessToken{"456", "fb-token", {"gaming_profile", "email"}};
    // The start doesn't wait for the player's name: that request is still pending and is answered
    // only below.
    EXPECT_LT(Start(), 1);
    ASSERT_TRUE(SocialSettings::PlatformFacebook());
    EXPECT_THAT(Current().AllSocialGroups(), SizeIs(1));
    EXPECT_FALSE(SocialSettings::IsBonusForInviteAvailable());
    facebook.graphRequests.at(kNameRequest)({.data = ParseJson(R"({"first_name":"Clara"})")});
    EXPECT_EQ(Current().Player()->Social->FirstName, "Clara");

    const auto ids = Current().GetFriendsAppUsersIds();
    // The same answer arrives twice and must replace the list, not extend it. The pointer taken
    // before shows the result once it is filled.
    for (int i = 0; i < 2; ++i)
        facebook.graphRequests.at("/me/friends")({.data = ParseJson(R"({"data":[{"id":"1"},{"id":"2"}]})")});
    EXPECT_THAT(*ids, ElementsAre("1", "2"));

    Current().Post("", engine::Image(24, 16));
    ASSERT_TRUE(client.RunUntil([&] { return !facebook.sharedLinks.empty(); }));
    // Facebook gets a link, not the image itself. Loading the link and finding the width 24 again
    // proves that it leads to the screenshot just posted.
    auto page = engine::WebRequest::Get(facebook.sharedLinks[0]);
    page.Send();
    client.RunUntil([&] { return page.IsDone(); });
    EXPECT_EQ(engine::DecodeImage(std::as_bytes(std::span(page.Body()))).width, 24);

    Facebook().Logout();
    // The answer comes after the log-out and must not bring the player back.
    facebook.graphRequests.at(kNameRequest)({.error = "late"});
    EXPECT_EQ(Facebook().Player(), nullptr);
    EXPECT_THAT(Facebook().GetAuthParams(), IsEmpty());
    AwaitReload();
}

TEST_F(NetworksTest, AFacebookInvitationCountsOnlyWithRecipients) {
    // The reward is never paid to a player whose current network is Facebook, so VK logs in last.
    facebook.session = FacebookAccessToken{"456", "fb-token", {"gaming_profile", "email"}};
    Start();
    Vk().Login();
    vk.Accept();
    AwaitReload();
    const auto invite = [&](const FacebookResult& result) {
        Facebook().InviteFriend();
        facebook.inviteDialog(result);
        client.Run(1);
        return !SocialSettings::IsBonusForInviteAvailable();
    };
    // A reported error outweighs the recipients that come with it.
    EXPECT_FALSE(invite({"refused", ParseJson(R"({"to":"1"})")}));
    // No field, an empty list, an empty text and a number all name nobody. Only a filled text such
    // as "1,2" counts.
    for (const char* json : {"{}", R"({"to":[]})", R"({"to":""})", R"({"to":7})"})
        EXPECT_FALSE(invite({.data = ParseJson(json)})) << json;
    EXPECT_TRUE(invite({.data = ParseJson(R"({"to":"1,2"})")}));
    EXPECT_TRUE(log.Contains("Got Via Facebook Invitation"));
}

TEST_F(NetworksTest, AVisitToTheFacebookPageJoinsItOnce) {
    // No report without a visit.
    test.Run("data options/socialnet GameData/bonusForSocialActivity/enabled false");
    facebook.session = FacebookAccessToken{"456", "fb-token", {"gaming_profile", "email"}};
    Start();
    engine::World& world = client.Game().World();
    test.Run("tap SocialAccount\ntap Join\ntap @btnNo");
    // Losing and regaining the focus stands for a trip to the browser. After "no" the trip must
    // not count as a visit; after "yes" the return is what records the activity.
    world.Focus(false);
    world.Focus(true);
    test.Run("wait 1\ntap Join\ntap @btnYes");
    EXPECT_EQ(browser.TakeUrl(), "https://facebook.example/page");
    EXPECT_THAT(Profile().SocialActivity(), IsEmpty());
    world.Focus(false);
    world.Focus(true);
    test.Run("wait no Join\nwait 1\nexpect Link");
    EXPECT_THAT(Profile().SocialActivity(), ElementsAre(SocialAction::joined));
}

TEST_F(NetworksTest, AnAppLinkRunsItsActionOnceTheHangarIsReady) {
    facebook.appLink = "velloa://shop/tanks?from=post";
    test.Run("launch");
    std::vector<bool> runs;  // whether the hangar was ready
    auto& actions = client.Game().World().Find<DeepLinks>()->actions;
    // Noted at the moment the action runs. The single true expected at the end says that it ran
    // once, with the hangar ready, and that the later log-in and reload didn't run it again. Only
    // the link's first part, "shop", chooses the action.
    actions["shop"] = [&] { runs.push_back(HangarController::Instance->IsInitialized()); };
    actions["tanks"] = [] { ADD_FAILURE(); };
    client.WaitUntilLoaded();
    Facebook().Login();
    facebook.Accept();
    AwaitReload();
    EXPECT_THAT(runs, ElementsAre(true));
}

TEST_F(NetworksTest, ThePageServicesClaimTheFuelOnlyForASentInvitation) {
    Start();
    auto& services = client.Get<engine::Container>();
    auto& object = engine::SceneObject::Create("Networks");
    auto& ok = services.Add<SocialNetworks::Odnoklassniki>(object);
    auto& moimir = services.Add<Moimir>(object);
    auto& vkPage = services.Add<VKManager>(object);
    // A cancelled, an empty and a closed answer must claim nothing.
    ok.FriendInviteCallback(R"({"result":"cancel"})");
    ok.FriendInviteCallback("{}");
    moimir.FriendInvitationCallback(R"({"status":"closed"})");
    client.Run(1);
    EXPECT_FALSE(log.Contains("Got Via"));

    const std::pair<std::function<void()>, const char*> invitations[] = {
        {[&] { ok.FriendInviteCallback(R"({"result":"ok"})"); }, "Got Via Odnoklassniki Invitation"},
        {[&] { moimir.FriendInvitationCallback(R"({"data":[1]})"); }, "Got Via Moimir Invitation"},
        {[&] { vkPage.FriendInviteCallback(); }, "Got Via VK Web GL Invitation"}};
    for (const auto& invitation : invitations) {
        // A claim uses the bonus up, so it is granted, saved and awaited anew for each network.
        // The log texts differ, so an earlier claim can't satisfy a later check.
        test.Run("grant IsFuelForInviteAvailable true");
        Profile().SaveToServer({});
        ASSERT_TRUE(client.RunUntil(SocialSettings::IsBonusForInviteAvailable));
        invitation.first();
        EXPECT_TRUE(client.RunUntil([&] { return log.Contains(invitation.second); })) << invitation.second;
    }
}

TEST(SocialPriceTest, TheCurrencyDecidesTheFormat) {
    // Votes and mailiks follow the number as a word, while the dollar sign stands before it.
    EXPECT_EQ(SocialPrice(5, SocialCurrency::Vote).PriceString, "5 голосов");
    EXPECT_EQ(SocialPrice(20, SocialCurrency::Mailik).PriceString, "20 мэйликов");
    EXPECT_EQ(SocialPrice(3, SocialCurrency::Dollar).PriceString, "$3");
}

}  // namespace
