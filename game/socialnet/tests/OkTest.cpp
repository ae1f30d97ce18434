// Odnoklassniki on the phone and in the browser, against a scripted SDK and a scripted page.
#include <gmock/gmock.h>
#include <map>

#include "engine/base/DateTime.h"
#include "engine/content/Content.h"
#include "engine/scene/SceneObject.h"
#include "game/model/records/Player.h"
#include "game/model/tests/shared/ModelWorld.h"
#include "game/socialnet/Networks.h"
#include "game/socialnet/SocialNetworkGroup.h"
#include "game/socialnet/SocialSettings.h"
#include "game/socialnet/bridges/IHostingPage.h"
#include "game/socialnet/odnoklassniki/Odnoklassniki.h"
#include "game/socialnet/odnoklassniki/OkMobile.h"

using engine::Value;
using SocialNetworks::Odnoklassniki;
using SocialNetworks::OkMobile;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

// In seconds, like the Unix time that the token's life is added to. A negative life makes a token
// that has already expired.
constexpr double kHour = 3600;

/// Answers at once, except for token renewals and dialogs.
struct ScriptedOkClient : IOkClient {
    void Init(Completion onComplete) override { onComplete(isInitialized = true); }
    bool IsInitialized() const override { return isInitialized; }
    std::string AppId() const override { return "77"; }
    // Stores and reports the result in one step, so a refused log-in also leaves the client logged
    // out.
    void Auth(Completion onComplete) override { onComplete(isLoggedIn = acceptsLogin); }
    void Logout() override { isLoggedIn = false; }
    bool IsLoggedIn() const override { return isLoggedIn; }
    // Worked out anew at each call, so the token doesn't age while a test runs, and a change of
    // tokenLife takes effect at once.
    double AccessTokenExpiresAt() const override { return engine::DateTime::UtcNow().ToUnix() + tokenLife; }
    bool IsRefreshTokenValid() const override { return isRefreshTokenValid; }
    void RefreshAccessToken(Completion onComplete) override { Renew("token", onComplete); }
    void RefreshOAuth(Completion onComplete) override { Renew("oauth", onComplete); }
    void GetCurrentUser(std::function<void(OkUser)> onComplete) override { onComplete(user); }
    // Notes the call as one line, such as "group.getUserGroupsByIds group_id=900 uids=42", and
    // answers before it returns. A method without a scripted response gets an empty text.
    void Api(std::string_view method, const std::vector<engine::WebForm::Field>& parameters,
             std::function<void(std::string)> onComplete) override {
        std::string call(method);
        for (const auto& [name, value] : parameters)
            call += " " + name + "=" + value;
        calls.push_back(call);
        onComplete(responses[std::string(method)]);
    }
    void OpenInviteDialog(const OkDialogHost& host, std::string_view) override { dialogs.push_back(host); }
    void OpenPublishDialog(const OkDialogHost& host, const OkPost& post) override {
        dialogs.push_back(host);
        posts.push_back(post);
    }
    // Holds the renewal open until the test calls finishRenewal. Only the latest completion is
    // kept, while the list of kinds shows how many were started.
    void Renew(const char* kind, Completion onComplete) {
        renewals.emplace_back(kind);
        finishRenewal = std::move(onComplete);
    }

    bool isInitialized = false, isLoggedIn = false, acceptsLogin = true, isRefreshTokenValid = true;
    double tokenLife = kHour;
    OkUser user{"42", "Anna", "Orlova", "anna.png"};
    // The friends' ids come both as a number and as a text, and the tests expect both as texts.
    std::map<std::string, std::string> responses{
        {"users.hasAppPermission", "true"},
        {"friends.get", R"({"uids": [1]})"},
        {"friends.getAppUsers", R"({"uids": [7, "8"]})"},
        {"group.getInfo", R"([{"uid": "5", "name": "Tankers", "shortname": "tankers"}])"},
        {"group.getUserGroupsByIds", R"([{"status": "MODERATOR"}])"}};
    std::vector<std::string> calls, renewals;
    Completion finishRenewal;
    std::vector<OkDialogHost> dialogs;
    std::vector<OkPost> posts;
};

// Plays the browser page: it notes what the game asks and stays silent until the test answers. The
// parameters and the profile have callbacks of their own on the service, which the tests call
// directly; other answers go through the callback pool by the id of the call.
struct ScriptedOkPage : IHostingPage {
    std::string Url() const override { return ""; }
    // Only the latest id is kept, so a test must answer a call before the game makes the next one,
    // or the earlier one stays open.
    void Call(std::string_view, const std::string& parameters, std::int64_t id) override {
        calls.push_back(parameters);
        lastId = id;
    }
    void CallAndListen(std::string_view, const std::string&, std::string_view, std::int64_t) override {}
    void RequestAppParameters() override { calls.emplace_back("parameters"); }
    void RequestProfileInfo() override { calls.emplace_back("profile"); }
    void RequestFriendsAppUsers(std::int64_t id) override { Call("", "friends", id); }
    /// Answers the last call, with a string.
    void Answer(const std::string& text) const {
        CallbackPool::Instance()->callbackHandler(
            engine::WriteJson(Value::Table({{"id", lastId}, {"object", text}})));
    }

    std::vector<std::string> calls;
    std::int64_t lastId = -1;
};

struct Indicator : Neighbours {
    void ShowWaitingIndicator(bool show) override { isShown = show; }
    bool isShown = false;
};

// Runs one Odnoklassniki service in a small model world and notes its events in order: the name of
// an initialization state, "login" or "refused". Mobile() and Web() bind their scripted
// counterpart before they create the service, and time passes only through Run().
class OkTest : public testing::Test {
protected:
    OkTest() {
        // A static, so the destructor has to clear it or the group would leak into the next test.
        GameData::socialGroups = Value::Table({{"ok", 900}});
        scope.Bind<SocialSettings>().Instance(
            game.container.Add<SocialSettings>(engine::SceneObject::Create("SocialSettings")));
        scope.Bind<ISplashScreen>().Instance(indicator);
    }
    ~OkTest() override { GameData::socialGroups = Value(); }

    // Subscribes before the first step of the world, so the events of an initialization that takes
    // place during Run() are caught. The object is kept across scenes because one test changes the
    // scene while a call is pending.
    template <class Service>
    Service& Create() {
        engine::SceneObject& object = engine::SceneObject::Create("Service");
        object.KeepAcrossScenes();
        Service& service = scope.Add<Service>(object);
        service.InitializationFinished.Add(this, &OkTest::OnInitialized);
        service.LoginSucceed.Add(this, &OkTest::OnLogin);
        service.LoginFail.Add(this, &OkTest::OnLoginFail);
        Run();
        return service;
    }
    OkMobile& Mobile() {
        scope.Bind<IOkClient>().Instance(sdk);
        return Create<OkMobile>();
    }
    Odnoklassniki& Web() {
        scope.Bind<IHostingPage>().Instance(page);
        return Create<Odnoklassniki>();
    }
    // Steps of a tenth of a second, so the default of 2 seconds gives 20 frames.
    void Run(float seconds = 2) {
        for (int frame = 0; frame < static_cast<int>(seconds * 10); ++frame)
            game.world.Step(0.1);
    }
    // An answered request no longer counts: the upload test finds one request again in each round,
    // at index 0, after answering the one before.
    std::size_t Requests(std::string_view path) const {
        return std::ranges::count_if(game.server.requests, [&](auto& each) { return each->url == path; });
    }

    // The scripted parts are declared before the world and the scope that use them, so they are
    // destroyed after them. The scope goes first, since it builds on the game's container.
    ScriptedOkClient sdk;
    ScriptedOkPage page;
    Indicator indicator;
    std::vector<std::string> events;
    engine::Content content;
    ModelWorld game;
    engine::Container scope{&game.container};

private:
    void OnInitialized(ISocialService&, SocialInitializationState state) {
        events.emplace_back(engine::NameOf(state));
    }
    void OnLogin(ISocialService&) { events.emplace_back("login"); }
    void OnLoginFail() { events.emplace_back("refused"); }
};

TEST_F(OkTest, MobileLoginLoadsIdentityFriendsAndGroup) {
    OkMobile& ok = Mobile();
    sdk.acceptsLogin = false;
    ok.Login();
    Run();
    // A refused log-in must not go on to load anything.
    EXPECT_THAT(sdk.calls, IsEmpty());
    sdk.acceptsLogin = true;
    ok.Login();
    Run();

    // The first "Success" is the SDK's own start without a session. The accepted log-in reports
    // "Success" once more before "login".
    EXPECT_THAT(events, ElementsAre("Success", "refused", "Success", "login"));
    EXPECT_THAT(ok.GetAuthParams(), ElementsAre(Pair("odnoklassniki", "42")));
    ASSERT_TRUE(ok.Player());
    EXPECT_EQ(ok.Player()->Social->LastName, "Orlova");
    EXPECT_THAT(*ok.GetFriendsAppUsersIds(), ElementsAre("7", "8"));
    ASSERT_EQ(ok.AllSocialGroups().size(), 1u);
    // The scripted status is MODERATOR, which counts as membership just as ACTIVE does.
    EXPECT_TRUE(ok.AllSocialGroups()[0]->IsMember());
    EXPECT_THAT(ok.AllSocialGroups()[0]->Info.Url, testing::EndsWith("/group/tankers"));

    ok.Logout();
    EXPECT_FALSE(ok.IsLoggedIn());
    // The id remains readable after the log-out, so it can't serve as a sign of being logged in.
    EXPECT_EQ(ok.Uid(), "42");
}

// No client is bound here. The initialization reports an error, the log-in is refused, and posting
// and updating have to return without calling an SDK.
TEST_F(OkTest, MobileWithoutAnSdkFailsCleanly) {
    OkMobile& ok = Create<OkMobile>();
    ok.Login();
    ok.PostNewLevelToWall();
    ok.UpdateSocialActivity();
    EXPECT_THAT(events, ElementsAre("Error", "refused"));
}

TEST_F(OkTest, MobileAccountWithoutPermissionInheritsNothingAndOnlyPostsLinks) {
    // A kept session logs in during the initialization, without a call of Login().
    sdk.isLoggedIn = true;
    OkMobile& ok = Mobile();
    ASSERT_THAT(events, ElementsAre("Success", "login"));
    ok.Logout();
    sdk.user.uid = "43";
    // The second account refuses the permission. Its friends and groups must be empty, not those
    // that were loaded for the first one.
    sdk.responses["users.hasAppPermission"] = "false";
    ok.Login();
    Run();
    EXPECT_THAT(*ok.GetFriendsAppUsersIds(), IsEmpty());
    EXPECT_THAT(ok.AllSocialGroups(), IsEmpty());

    // Without the permission, the invitation and the image post open no dialog. The achievement
    // does, as it is sent as a link to the app, which ends in the scripted app id 77.
    ok.InviteFriend();
    ok.Post("Look", engine::Image(2, 2));
    ok.PostAchievement("Sniper", "Got it");
    ASSERT_EQ(sdk.dialogs.size(), 1u);
    const OkAppAttachment& app = sdk.posts.at(0).app.value();
    EXPECT_THAT(app.pictureUrl, testing::EndsWith("achievements/Sniper.png"));
    EXPECT_THAT(app.actionText, testing::EndsWith("/game/77"));
}

TEST_F(OkTest, MobileDialogsRemoveTheirCanvasHoweverTheyEnd) {
    sdk.isLoggedIn = true;
    OkMobile& ok = Mobile();
    ok.InviteFriend();
    ok.Post("Look", engine::Image(2, 2));
    ASSERT_EQ(sdk.dialogs.size(), 2u);
    // The handles don't keep the canvases alive; they turn false once a canvas is destroyed. Each
    // dialog must remove only its own, whether it ends with onClosed or with onResult.
    const engine::Handle invitation(sdk.dialogs[0].canvas), post(sdk.dialogs[1].canvas);
    sdk.dialogs[0].onClosed();
    Run();
    EXPECT_FALSE(invitation);
    EXPECT_TRUE(post);
    sdk.dialogs[1].onResult();
    Run();
    EXPECT_FALSE(post);
    // The canvas is already gone here, so a second report must find nothing left to remove.
    sdk.dialogs[1].onClosed();  // an SDK may send both
}

TEST_F(OkTest, MobileRenewsOnlyAnExpiredTokenAndOneAtATime) {
    sdk.isLoggedIn = true;
    Mobile();
    EXPECT_THAT(sdk.renewals, IsEmpty());
    sdk.tokenLife = -kHour;
    // The token stays expired for all 20 frames, but just one renewal may start while the first is
    // still open.
    Run();
    ASSERT_THAT(sdk.renewals, ElementsAre("token"));
    // With the refresh token invalid too, the game has to turn to the other kind of renewal after
    // the failure.
    sdk.isRefreshTokenValid = false;
    sdk.finishRenewal(false);
    Run();
    // Set before the renewal is finished, as a token still expired would start a third one.
    sdk.tokenLife = kHour;
    sdk.finishRenewal(true);
    Run();
    EXPECT_THAT(sdk.renewals, ElementsAre("token", "oauth"));
}

TEST_F(OkTest, MobileLogoutCancelsALoginInProgress) {
    sdk.isLoggedIn = true;
    // The kept session's token has expired, so the log-in waits for the renewal. The log-out comes
    // in between, and the renewal's success must then raise no event at all.
    sdk.tokenLife = -kHour;
    OkMobile& ok = Mobile();
    ok.Logout();
    sdk.finishRenewal(true);
    Run();
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(OkTest, MobileReportsMembershipOfTheServersGroupUntilItIsRewarded) {
    sdk.isLoggedIn = true;
    OkMobile& ok = Mobile();
    // The reference stays valid, because adding entries to a std::map doesn't move the existing
    // ones.
    std::string& status = sdk.responses["group.getUserGroupsByIds"];
    status = R"([{"status": "PASSIVE"}])";
    ok.UpdateSocialActivity();
    // The group 900 comes from the game's server data, not from the id 5 in the answer of
    // group.getInfo.
    EXPECT_EQ(sdk.calls.back(), "group.getUserGroupsByIds group_id=900 uids=42");
    EXPECT_EQ(Requests("/player/socialActivity"), 0u);
    status = R"([{"status": "ACTIVE"}])";
    ok.UpdateSocialActivity();
    EXPECT_EQ(Requests("/player/socialActivity"), 1u);

    // With the joined activity in the profile there is nothing left to report, so the SDK isn't
    // even asked.
    game.profile->SocialActivity().push_back(SocialAction::joined);
    sdk.calls.clear();
    ok.UpdateSocialActivity();
    EXPECT_THAT(sdk.calls, IsEmpty());
}

TEST_F(OkTest, WebLogsInOnceThePageHasDeliveredEverythingAndLogsNoSecret) {
    Odnoklassniki& ok = Web();
    // The profile arrives before the parameters. The order must not matter: the log-in waits for
    // both and for the friends, which the page answers last.
    ok.GetProfileInfoCallback(R"({"data": {"pic_1": "anna.png"}})");
    Run();
    EXPECT_THAT(page.calls, ElementsAre("parameters", "profile"));
    ok.GetAppParametersCallback(R"({"logged_user_id": 42, "session_key": "s3cret"})");
    Run();
    EXPECT_THAT(events, IsEmpty());
    game.world.ChangeScene("loading", [](engine::Scene&) {});  // the pending call must survive it
    page.Answer(R"([{"uid": "7"}, {"uid": 8}])");
    Run();

    EXPECT_THAT(events, ElementsAre("login"));
    EXPECT_EQ(ok.AvatarUrl(), "anna.png");
    EXPECT_THAT(*ok.GetFriendsAppUsersIds(), ElementsAre("7", "8"));
    // The page gave no signature, yet the field is still sent, empty.
    EXPECT_THAT(ok.GetAuthParams(), ElementsAre(Pair("odnoklassniki", "42"), Pair("session_key", "s3cret"),
                                                Pair("signature", "")));
    EXPECT_FALSE(game.WasLogged("s3cret"));
}

TEST_F(OkTest, WebSurvivesMalformedAnswers) {
    Odnoklassniki& ok = Web();
    ok.GetAppParametersCallback("oops");
    ok.GetProfileInfoCallback("[]");
    Run();
    page.Answer("oops");
    Run();
    // Broken answers don't block the game: the log-in goes through, but without a user id.
    EXPECT_THAT(events, ElementsAre("login"));
    EXPECT_EQ(ok.Uid(), "");

    std::vector<std::string> users;
    // Only the third answer holds a list of users. The callback must not run for the unreadable
    // one or for the failed one, so one entry remains.
    for (const char* answer :
         {"oops", R"({"status": "fail", "error": 1})", R"({"status": "ok", "data": [1]})"}) {
        ok.StartRoutine(ok.GetUserInfo({"7", "8"}, {"name"}, [&](const Value& list, bool) {
            users.push_back(engine::WriteJson(list));
        }));
        page.Answer(answer);
        Run();
    }
    EXPECT_EQ(page.calls.back(), R"({"method":"users.getInfo","uids":"7,8","fields":"name"})");
    EXPECT_THAT(users, ElementsAre("[1]"));
}

TEST_F(OkTest, WebReportsOnlyAMembersActivity) {
    Odnoklassniki& ok = Web();
    // No membership gives no report, while an ADMIN counts as a member and gives one.
    for (const auto& [answer, reports] :
         {std::pair(R"({"data": []})", 0u), std::pair(R"({"data": [{"status": "ADMIN"}]})", 1u)}) {
        ok.UpdateSocialActivity();
        page.Answer(answer);
        Run();
        EXPECT_EQ(Requests("/player/socialActivity"), reports) << answer;
    }
}

TEST_F(OkTest, WebUploadEndsWithTheLastTokenOrAFailure) {
    // The inner quotes are not escaped, so the text as a whole is no valid JSON. The upload
    // address still has to be found in it.
    constexpr const char* kTarget = R"({"data": "{"upload_url": "there"}"})";
    constexpr const char* kFailure = "failed: Error uploading photo";
    // The cases follow the upload's path: the page names the address, the server uploads the image
    // there, and the last token wins. Order in the answer decides, not the key: "a" comes after
    // "b" in the first case and gives "last". An empty last token or an unserved request fails
    // despite an earlier token. Without an address no upload is sent.
    const struct {
        const char *pageAnswer, *serverAnswer;
        bool isServed;
        const char* outcome;
    } cases[] = {
        {kTarget, R"({"photos": {"b": {"token": "first"}, "a": {"token": "last"}}})", true, "last"},
        {kTarget, R"({"photos": {"a": {"token": "first"}, "b": {"token": ""}}})", true, kFailure},
        {kTarget, R"({"photos": {"a": {"token": "first"}}})", false, kFailure},
        {R"({"data": {}})", nullptr, false, kFailure},
        {nullptr, nullptr, false, kFailure},
    };
    Odnoklassniki& ok = Web();
    for (const auto& each : cases) {
        std::string outcome;
        ok.StartRoutine(ok.UploadImage(
            engine::Image(8, 8), [&](const std::string& token) { outcome = token; },
            [&](const std::string& error) { outcome = "failed: " + error; }));
        EXPECT_TRUE(indicator.isShown);
        // A page that never answers is given the longest blocking time, after which the upload
        // must fail by itself.
        each.pageAnswer ? page.Answer(each.pageAnswer) : Run(Networks::kMaxBlockingSeconds);
        Run();
        // One request is expected only if the page named an address. The ASSERT also protects the
        // access to the first request below.
        ASSERT_EQ(Requests("/upload/ok/wall"), each.serverAnswer ? 1u : 0u);
        if (each.serverAnswer) {
            EXPECT_EQ((*game.server.requests[0])["uploadUrl"], "there");
            // A JPEG in Base64.
            EXPECT_THAT((*game.server.requests[0])["image"], testing::StartsWith("/9j/"));
            game.server.Answer(each.serverAnswer, each.isServed);
            Run();
        }
        EXPECT_EQ(outcome, each.outcome);
        // The indicator must go away after a failure as well, or it would stay over the game.
        EXPECT_FALSE(indicator.isShown);
    }
}

}  // namespace
