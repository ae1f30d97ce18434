/*
 * Drives the account and loading screens as a player would, with a real HTTP exchange against a
 * server in the test process. The fixture supplies the services, builds a screen from a JSON
 * template and answers requests with the text in its answer member. A test sets that text, clicks,
 * and runs the game until the effect shows, because responses arrive some steps later. Messages,
 * events, logs and the state of the objects tell the outcome.
 */
#include <gmock/gmock.h>

#include "engine/content/tests/SmallContent.h"
#include "engine/rooms/RoomClient.h"
#include "engine/rooms/RoomServer.h"
#include "engine/scene/SceneObject.h"
#include "game/account/EnterNickName.h"
#include "game/account/GameAccount.h"
#include "game/account/Statistics.h"
#include "game/loading/ChooseServerButton.h"
#include "game/loading/EULAController.h"
#include "game/loading/PingIndicator.h"
#include "game/loading/ServerChooser.h"
#include "game/ports/IRealtimeConnectionService.h"
#include "game/progression/achievements/Achievements.h"
#include "game/server/tests/ServerWorld.h"
#include "game/ui/tweens/TweenShake.h"
#include "game/ui/widgets/ActivationScript.h"
#include "game/ui/windows/UIFrame.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Client = TestServer::Client;
using Vequor::Loading::ChooseServerButton;
using Vequor::Loading::ServerChooser;

namespace {

// Does nothing: it only fills the place of a service that the container is asked for.
struct Connection : Object, IRealtimeConnectionService {
    void ConnectToBestCloudServer() override {}
    void ConnectToRealtime() override {}
    void Disconnect() override {}
};

struct ScreensTest : testing::Test, ServerWorld {
    ScreensTest() {
        container.Bind<IRealtimeConnectionService>().Instance(connection);
        UseServer(server.Url(""));
    }
    /// A screen made of this template.
    SceneObject& Show(const std::string& description) {
        // The files must be there before Content is made, and as the earlier member they also
        // outlive it.
        files.emplace(
            std::initializer_list<SmallContent::File>{{"resources/Screen.template.json", description}});
        content.emplace();
        return container.Create(*content->Resource<Template>("Screen"));
    }

    std::optional<SmallContent> files;
    std::optional<Content> content;
    Connection connection;
    std::string answer = R"({"status": 1})";
    // Atomic because the server's handler counts while the test reads.
    std::atomic<int> requests = 0;
    // Declared last and so destroyed first, since its handler uses the answer and the counter
    // above.
    TestServer server{[this](Client& client) {
        const std::string current = answer;
        ++requests;  // from now on the test may change the answer
        AnswerSigned(client, current);
    }};
};

}  // namespace

TEST_F(ScreensTest, TheLicenceIsAcceptedByTheServer) {
    auto& licence = container.Add<EULAController>(SceneObject::Create("Licence"));
    answer = R"({"status": 0})";
    licence.OnBtnAcceptClick();
    RunUntil([&] { return requests == 1; });
    // The counter rises before the answer is sent, so the game needs this time to receive the
    // refusal.
    Pass(1);
    EXPECT_FALSE(profile->EULA());
    answer = R"({"status": 1, "profileChanges": {"EULA": true}})";
    licence.OnBtnAcceptClick();
    // A click alone doesn't set the flag; it changes with the profileChanges in the server's
    // response.
    RunUntil([&] { return profile->EULA(); });
}

TEST_F(ScreensTest, AccountsNeedBothFields) {
    container.DeclareSignal<UIWindowClosedSignal>();
    SceneObject& root = SceneObject::Create("Frame");
    SceneObject::Create("Windows", &root).Add<WindowUILayer>();
    SceneObject::Create("Panels", &root).Add<PanelUILayer>();
    auto& frame = container.Add<UIFrame>(root);
    // Bound before the screen is made, because GameAccount asks the container for its UIFrame.
    container.Bind<UIFrame>().Instance(frame);
    SceneObject& window = Show(R"({
        "components": {"WindowController": {}, "GameAccount": {"emailInput": "Email", "logoutButton": "LogOut"}},
        "children": [{"name": "Email", "components": {"UIRect": {}, "InputField": {}}},
                     {"name": "LogOut", "components": {"UIRect": {}, "Button": {}}},
                     {"name": "Password", "components": {"UIRect": {}, "InputField": {}, "TweenShake": {}}}]})");
    frame.RegisterWindow("Account", *window.Get<WindowController>());
    frame.OpenWindow("Account", WindowProperties());
    auto& account = *window.Get<GameAccount>();
    auto& password = *window.Find("Password")->Get<InputField>();
    auto& shake = *password.GetObject().Get<TweenShake>();
    window.Find("Email")->Get<InputField>()->SetText("fox@example.org");
    // The address is filled in but the password is empty, so that field shakes and no request
    // leaves.
    account.OnLoginClick(&password);
    EXPECT_TRUE(shake.IsTweenInProgress());
    EXPECT_EQ(requests, 0);

    password.SetText("secret");
    answer = R"({"status": 0, "error": 1000})";
    account.OnLoginClick(&password);
    RunUntil([&] { return !neighbours.messages.empty(); });
    EXPECT_THAT(neighbours.messages, ElementsAre("serverErrCode_1000"));
    // The login is accepted but its profile is empty. Two logins and the report of the failed load
    // make 3 requests; the first refusal had no profile and so added no report.
    answer = R"({"status": 1, "token": "very secret", "profile": {}})";
    account.OnLoginClick(&password);
    RunUntil([&] { return requests == 3; });
    EXPECT_TRUE(WasLogged("Can't load profile!")) << "and the server was told";
    EXPECT_TRUE(window.IsActive());
    answer = R"({"status": 1, "profile": )" + std::string(kProfile) + "}";
    account.OnLoginClick(&password);
    RunUntil([&] { return !window.IsActive(); });
    EXPECT_EQ(profile->ID(), 77);
    // Both the password "secret" and the token "very secret" end in these characters when quoted,
    // so one check covers the two.
    EXPECT_THAT(log + httpLog.lines, Not(HasSubstr("secret\"")));
}

TEST_F(ScreensTest, RejectedNicknameKeepsTheWindowOpen) {
    // The callback is wired in the template to deactivate the window itself, so IsActive shows
    // whether it has run. The label holds "Fox" because an empty name wouldn't be sent.
    SceneObject& window = Show(R"({
        "components": {"EnterNickName": {"callback": [{"target": ".", "call": "SetActive", "argument": false}]}},
        "children": [{"name": "Name", "components": {"UIRect": {}, "Label": {"text": "Fox"}}}]})");
    auto& screen = *window.Get<EnterNickName>();
    auto* name = window.Find("Name")->Get<engine::Label>();
    Listen({EventId::NickNameManuallyChanged});
    answer = R"({"status": 0, "error": 3000})";
    screen.OnSubmitClick(name);
    RunUntil([&] { return neighbours.messages.size() == 1; });
    // Code 1001 is the one with a text of its own, whereas 3000 above goes through the general
    // translation.
    answer = R"({"status": 0, "error": 1001})";
    screen.OnSubmitClick(name);
    RunUntil([&] { return neighbours.messages.size() == 2; });
    EXPECT_THAT(neighbours.messages, ElementsAre("serverErrCode_3000", "lblBadNickName"));
    // A refusal must neither announce a new name nor run the callback.
    EXPECT_THAT(Heard(), IsEmpty());
    EXPECT_TRUE(window.IsActive());

    answer = R"({"status": 1})";
    screen.OnSubmitClick(name);
    RunUntil([&] { return !window.IsActive(); });
    EXPECT_THAT(Heard(), ElementsAre("NickNameManuallyChanged"));
}

TEST_F(ScreensTest, StatisticsButtonsDependOnLevelAndGameService) {
    // Statistics takes this as a service, so it is bound before the page is made.
    container.Bind<Achievements>();
    std::string labels, children;
    // Each name serves twice, as the member and as the child object it points to: "shoots" gives
    // the entry "shoots": "shoots" and a child with a Label, while names that start with "btn" get
    // a Button. Doubled braces are literal ones for Format.
    for (const char* part : {"battlesCount", "givenDamage", "shoots", "hits", "accuracy", "frags", "deaths",
                             "mileage", "btnAchievements", "btnClans", "btnRating"}) {
        const bool isButton = std::string_view(part).starts_with("btn");
        labels += Format(R"({0}"{1}": "{1}")", labels.empty() ? "" : ", ", part);
        children += Format(R"({0}{{"name": "{1}", "components": {{"UIRect": {{}}, "{2}": {{}}}}}})",
                           children.empty() ? "" : ", ", part, isButton ? "Button" : "Label");
    }
    SceneObject& page =
        Show(Format(R"({{"components": {{"Statistics": {{{0}}}}}, "children": [{1}]}})", labels, children));
    const auto isShown = [&page](const char* part) { return page.Find(part)->IsActive(); };
    EXPECT_TRUE(isShown("btnRating"));
    EXPECT_FALSE(isShown("btnClans")) << "not for newcomers";
    Dispatcher::Send(EventId::GameCenterDisabled);
    EXPECT_FALSE(isShown("btnRating") || isShown("btnAchievements"));
    profile->ApplyProfileChanges(ParseJson(R"({"Experience": 5000})"));
    // The buttons are decided in OnEnable, so the new experience shows only after the page was off
    // and on again.
    page.SetActive(false);
    page.SetActive(true);
    EXPECT_TRUE(isShown("btnRating") && isShown("btnClans"));
}

TEST_F(ScreensTest, PingIndicatorHasThreeStates) {
    SceneObject& object = SceneObject::Create("Ping");
    auto& icon = object.Add<ActivationScriptBase>();
    auto& indicator = object.Add<Vequor::Loading::PingIndicator>();
    world.Step(0.1);
    // Without a measured ping the state is 0.
    EXPECT_EQ(icon.State(), 0);
    // Tests both sides of each limit: 100 is still the best state, 101 to 250 the middle one, and
    // 251 the worst.
    for (const auto& [ping, state] : {std::pair(100, 1), {101, 2}, {250, 2}, {251, 3}}) {
        indicator.SetPing(ping);
        EXPECT_EQ(icon.State(), state) << ping;
    }
}

TEST_F(ScreensTest, PreviousServerIsChosenAgain) {
    Listen({EventId::ProfileServerChoosed});
    Preferences& stored = Preferences::Current();
    // An identity saved under the old key, without a region. It must move to the key of the chosen
    // region, and the old key must go.
    stored.SetText("GUID", "an old phone");
    auto& chooser = container.Add<ServerChooser>(SceneObject::Create("Chooser"));
    const std::vector<Http::Server> servers{{WorldRegion::Asia, "http", "asia", "a"},
                                            {WorldRegion::Europe, "http", "europe", "e"}};
    GameData::SetServerDataReceived(true);  // nobody answers to the choice here
    chooser.StartInit(servers);
    EXPECT_THAT(Heard(), ElementsAre("ProfileServerChoosed"));
    EXPECT_EQ(http.Region(), WorldRegion::Europe);
    EXPECT_EQ(stored.GetText("GUID_Europe"), "an old phone");
    EXPECT_FALSE(stored.Has("GUID"));
    // The 7 is only the fallback for a missing entry, so 0 proves that the choice was stored.
    EXPECT_EQ(stored.GetInt("CurrentServer", 7), 0);

    ServerChooser::ClearChoose();
    // A single server is chosen without a click, even after the choice was cleared.
    chooser.StartInit({servers[1]});
    EXPECT_EQ(stored.GetInt("CurrentServer", 7), 0);
    chooser.StartInit({});
    EXPECT_TRUE(WasLogged("No any server available"));
}

TEST_F(ScreensTest, ThePlayerChoosesAmongServersByTheirPings) {
    // Hides the fixture's member of that name: this screen comes from the content itself, not from
    // a template written here.
    Content content;
    RoomClient client;
    // Port 0 lets the system pick a free one, which rooms.Port() then tells.
    RoomServer rooms(ListenUdp("127.0.0.1", 0), [](const auto&, const auto&, auto reply) { reply(false); });
    const auto near = std::make_shared<Region>(Region{"near", "127.0.0.1", rooms.Port()});
    const auto silent = std::make_shared<Region>(Region{"silent", "127.0.0.1", 1});
    // Three regions for three cases: no answer to pings, an answer, and one that no game server
    // names.
    client.Regions().enabled = {silent, near, std::make_shared<Region>(Region{"nobody's", "127.0.0.1"})};
    const auto answers = [](const char* region) {
        return [region](Client& asked) { asked.Answer(200, Format(R"({{"region": "{0}"}})", region)); };
    };
    // The third server names a region that isn't enabled, so it can't get a ping.
    TestServer first(answers("silent")), second(answers("near")), third(answers("none"));

    GameData::SetServerDataReceived(true);  // nobody answers to the choice here
    auto& chooser =
        *container.Create(*content.Resource<Template>("Start/ServerChooser")).Get<ServerChooser>();
    chooser.StartInit({{WorldRegion::Asia, "http", first.Url("").substr(7), "a"},
                       {WorldRegion::Europe, "http", second.Url("").substr(7), "e"},
                       {WorldRegion::Debug, "http", third.Url("").substr(7), "d"}});
    const auto buttons = chooser.GetObject().GetAllInChildren<ChooseServerButton>(true);
    ASSERT_EQ(buttons.size(), 3u);
    const auto press = [&](int which) { buttons[which]->GetObject().Get<Button>()->Click(); };
    Listen({EventId::ProfileServerChoosed});
    press(1);
    EXPECT_THAT(Heard(), IsEmpty()) << "its ping isn't known yet";

    const auto isRecommended = [&](int which) {
        return buttons[which]->GetObject().Find("Recommended")->IsActive();
    };
    // The room server answers pings only when it is stepped, so the wait must step it along with
    // the game.
    RunUntil([&] {
        rooms.Step(world.RealTime());
        return isRecommended(1);
    });
    EXPECT_LT(buttons[1]->Ping(), 1000);
    EXPECT_FALSE(isRecommended(0));
    EXPECT_EQ(client.Regions().enabled.size(), 2u) << "only those of game servers are pinged on";
    // A click counts only for a server with a known ping, so this one changes nothing and the next
    // one chooses Europe.
    press(2);
    EXPECT_THAT(Heard(), IsEmpty()) << "it has no rooms";
    press(1);
    EXPECT_THAT(Heard(), ElementsAre("ProfileServerChoosed"));
    EXPECT_EQ(http.Region(), WorldRegion::Europe);
}
