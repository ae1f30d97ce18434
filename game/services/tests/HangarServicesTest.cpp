// Notifications, offers, reminders, videos and the rating window, in the real game and against its real server.
#include <gmock/gmock.h>
#include <mutex>

#include "engine/base/Bytes.h"
#include "engine/base/Json.h"
#include "engine/base/tests/LogRecorder.h"
#include "engine/content/Content.h"
#include "engine/graphics/Image.h"
#include "engine/scene/World.h"
#include "engine/system/Device.h"
#include "engine/system/Preferences.h"
#include "engine/system/tests/ScopedSetting.h"
#include "engine/system/tests/TestServer.h"
#include "game/app/Events.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/playtest/Playtest.h"
#include "game/progression/quests/AnalyticsData.h"
#include "game/progression/quests/QuestsProfileDataModel.h"
#include "game/server/IManager.h"
#include "game/services/promotion/VequorOffersManager.h"
#include "game/services/push/PushClient.h"
#include "game/services/push/PushNotifications.h"
#include "game/services/push/PushwooshRequestManager.h"
#include "game/ui/windows/UIFrame.h"

using namespace engine;
using testing::AllOf, testing::ElementsAre, testing::Gt, testing::HasSubstr, testing::Le, testing::Pair;

namespace {

class HangarServicesTest : public testing::Test {
protected:
    UIFrame& Frame() { return test.Host().Get<UIFrame>(); }
    static UIFrame::Screen Window(std::string_view path) {
        return Content::Current().Resource<Template>(path);
    }

    /// Whether the game server accepts the request.
    bool Accepts(std::string_view path, std::string_view screen = {}) {
        auto& http = test.Host().Get<Http::IManager>();
        const auto request = http.CreateRequest(path);
        request->Form().Add("screen", screen);
        std::optional<bool> accepted;
        // The callbacks come while the host runs, so it is run until one has set the optional;
        // leaving earlier would let them write to a dead local.
        http.StartAsyncRequest(
            request, [&](auto&) { accepted = true; }, [&](auto&) { accepted = false; });
        EXPECT_TRUE(test.Host().RunUntil([&] { return accepted.has_value(); }));
        test.Host().TakeErrors();
        return accepted.value_or(false);
    }

    // Declared before the playtest, so it records from the start of the game until after its end.
    LogRecorder log;
    playtest::Playtest test;
};

/// The push service's client library and its remote API.
struct PushService {
    // Keeps both callbacks instead of answering, so that a test decides when the registration
    // succeeds or fails.
    struct Client : IPushClient {
        void Register(std::string_view, std::string_view, Callback onSuccess, Callback onFailure) override {
            registered = std::move(onSuccess);
            failed = std::move(onFailure);
        }
        std::string HardwareId() const override { return "device"; }
        void ScheduleLocalNotification(std::string_view text, int seconds) override {
            reminders.emplace_back(text, seconds);
        }
        void ClearLocalNotifications() override { reminders.clear(); }

        Callback registered, failed;
        std::vector<std::pair<std::string, int>> reminders;
    };

    /// The path and body of the latest request.
    std::string Received() {
        const std::scoped_lock lock(mutex);
        return received;
    }

    Client client;
    std::mutex mutex;
    std::string received;
    // Comes after the mutex and the text that its handler uses, so it is gone before they are.
    TestServer api{[this](TestServer::Client& caller) {
        const std::scoped_lock lock(mutex);
        received = caller.Path() + caller.Body();
        caller.Answer(200, "{}");
    }};
    ScopedSetting host{"VELLOA_PUSH_HOST", api.Url("")};
};

// PushService is the first base, so the server and its setting exist before the playtest is built
// and outlast it.
class PushTest : protected PushService, public HangarServicesTest {
protected:
    PushTest() {
        // Without this binding PushNotifications finds no client and never subscribes to the
        // hangar event.
        test.Host().extraBindings.push_back(
            [this](Container& scope) { scope.Bind<IPushClient>().Instance(client); });
    }
};

}  // namespace

TEST_F(HangarServicesTest, NoBrokenNotificationHoldsUpTheOthers) {
    // Only /good has a picture; other paths answer 404, which must cost the notification its image
    // but not its window.
    TestServer images([](TestServer::Client& client) {
        if (client.Path() != "/good") return client.Answer(404, "");
        const std::vector<std::byte> png = EncodePng(Image(8, 8, {200, 0, 0, 255}));
        client.Answer(200, std::string(engine::AsText(png)));
    });
    // The entries before Nine are odd in their own ways: an unknown button beside a good one, a
    // failing picture, a repeated id, no buttons. Nine names its page by location and tab instead
    // of value.
    const Value list = ParseJson(R"([
        {"id": 5, "header": "Five", "buttons": [{"button": "ok"}, {"button": "Unheard of"}]},
        {"id": 7, "header": "Seven", "buttons": [{"button": "Action", "action": {"type": "Page", "value": "tank"}}]},
        {"id": 5, "header": "Five again"},
        {"id": 8, "header": "No buttons"},
        {"id": 9, "header": "Nine", "buttons": [{"button": "Action", "action": {"type": "page", "location": "Bank", "tab": "Gold"}}]}
    ])");
    // Value(list[0]) refers to the table inside the list, so the address set here is in what
    // WriteJson writes below.
    Value(list[0]).Set("imageUri", images.Url("/good"));
    Value(list[1]).Set("imageUri", images.Url("/missing"));
    test.Run("data notifications notifications " + WriteJson(list));
    // Seven is followed directly by the entry without buttons, so the second one with id 5 opens
    // no window. Nine is unanswered at the restart and comes again; its action then leads to the
    // bank.
    test.Run(R"(
        allow "DownloadFinished"
        allow "the shop has no item"
        start
        wait "Five"
        expect Body/Image
        tap OK
        wait "Seven"
        expect no Body/Image
        tap NotificationWindow/Action
        wait "No buttons"
        tap NotificationWindow/Close
        wait "Nine"
        restart
        wait "Nine"
        tap NotificationWindow/Action
        wait window = BankWindow
    )");
}

/// And never opens the shop, where the next press would buy.
TEST_F(HangarServicesTest, ReturnAnswersANotificationOnce) {
    // Five and Seven have OK beside Action, Nine has Close beside an Action that leads to a page.
    // Three presses of Return answer three windows and end in the main menu, so Return does not
    // take Action.
    test.Run(R"(
        data notifications notifications [{"id": 5, "header": "Five", "buttons": [{"button": "OK"}, {"button": "Action"}]}, {"id": 7, "header": "Seven", "buttons": [{"button": "OK"}, {"button": "Action"}]}, {"id": 9, "header": "Nine", "buttons": [{"button": "Close"}, {"button": "Action", "action": {"type": "Page", "value": "2"}}]}]
        start
        wait "Five"
        press Return
        wait "Seven"
        press Return
        wait "Nine"
        press Return
        wait window = MainMenu
    )");
}

TEST_F(HangarServicesTest, AnInstallOfferPaysOnceAndOnlyAfterTheInstall) {
    // Installed applications are desktop entries under XDG_DATA_HOME, so an empty folder means
    // that the offered game is not installed yet.
    const TemporaryFolder system;
    const ScopedSetting applications("XDG_DATA_HOME", system.Path());
    test.Run(R"(
        data options VequorOffer {"games": {"a/b": {"enabled": true, "bundleId": "com.vequor.skellan", "url": "https://example.com", "price": {"value": 25, "currency": "Gold"}}, "off": {}}}
        start
        remember before gold
        expect count:OfferButton = 1
    )");
    EXPECT_FALSE(Accepts("/vequor/offers/install/a%2Fb")) << "not clicked";
    EXPECT_FALSE(Accepts("/vequor/offers/click/off"));
    // The click pays nothing, even after 7 seconds. After the restart the offer is still listed
    // with its award of 25.
    test.Run("tap OfferButton\nwait 7\nexpect gold = $before\nrestart");

    test.Run("tap MoreGames\nexpect number:PromoItem/Award/Amount = 25\ntap MoreGamesWindow/Close");

    WriteFile(system.Path() + "/applications/com.vequor.skellan.desktop", "[Desktop Entry]\n");
    test.Run("wait gold = $before + 25");
    // A repeated report is accepted but not paid again: with 100 gold before, the restart still
    // shows 125, not 150.
    EXPECT_TRUE(Accepts("/vequor/offers/install/a%2Fb"));
    test.Run("restart\nexpect gold = $before + 25\nexpect no OfferButton");
}

TEST_F(HangarServicesTest, NothingIsOfferedThatNoServiceCouldDeliver) {
    // An absence proves something only once its window is there, so a wait for Fill, PlayerRow or
    // WeeklyPrizes/Ok comes before the check.
    test.Run(R"(
        level 10
        player Fuel 2
        start
        expect no SocialLogin
        expect no SocialAccount
        expect no MoreGames
        tap Wallet/Fuel
        wait Fill
        expect no Buttons/Invite
        press Escape
        tap Leaderboard
        wait PlayerRow
        tap Area/Previous
        tap Time/Previous
        tap Prizes
        wait WeeklyPrizes/Ok
        expect no Share
        tap WeeklyPrizes/Ok
        tap Area/Previous
        wait 1
        expect no InviteRow
    )");
}

TEST_F(HangarServicesTest, OnlyFiveStarsCountAsARating) {
    test.Run("start\nremember before silver");
    Frame().EnqueueWindow(Window("Services/RateThisGame"));
    // Stars count from 0, so Star4 is the fifth. The later tap on Star2 replaces it and leaves
    // three stars.
    test.Run(
        "tap Star4\ntap Star2\nlook rating\ntap RateThisGame/Rate\nwait message = "
        "@WeAreGratefulForYourFeedback");
    EXPECT_FALSE(test.Host().Get<IProfile>().IsGameRated()) << "not before the answer";
    test.Run("press Return\nwait window = MainMenu\nwait 1\nexpect silver = $before");
    EXPECT_TRUE(test.Host().Get<IProfile>().IsGameRated());

    Frame().EnqueueWindow(Window("Services/RateThisGame"));
    test.Run("tap Star4\ntap RateThisGame/Rate\nwait silver > $before\npress Return\nwait window = MainMenu");
    EXPECT_THAT(log.Text(), HasSubstr(R"(Other Event {"Rate This Game":"True"})"));
}

TEST_F(PushTest, RemindersAreScheduledOnPauseAndClearedOnResume) {
    // An invention time of 10 minutes makes the delivery 600 seconds, which the last check relies
    // on.
    test.Run("level 7\nplayer Silver 50000\ndata modules inventionTime [10, 10, 10, 10, 10, 10]\nstart");
    // Finishes the registration by hand; until then a pause schedules nothing. The callback
    // ignores the token, which keeps it out of the log.
    client.registered("push-token");
    ASSERT_TRUE(test.Host().RunUntil([&] { return log.Contains("setTags response"); }));
    EXPECT_THAT(Received(), testing::StartsWith("/json/1.3/setTags"));
    EXPECT_THAT(Received(),
                HasSubstr(R"("tags":{"playerId":")" + test.Evaluate("id") + R"(","playerLevel":7,)"));
    EXPECT_FALSE(log.Contains("push-token"));

    auto& profile = test.Host().Get<IProfile>();
    profile.Settings().pushForFuel = true;
    profile.Settings().pushForUpgrade = true;
    // Unlike the other two, the daily bonus has no further condition and would fill the list at
    // the first pause.
    profile.Settings().pushForDailyBonus = false;
    test.Run("pause");
    EXPECT_TRUE(client.reminders.empty() && PushNotifications::Instance->IsScheduled())
        << "nothing is pending";
    test.Run("resume");
    profile.SetFuel(1);
    test.Run("pause");
    // The pause has scheduled already, so this call is ignored; otherwise the list would hold the
    // fuel reminder twice.
    PushNotifications::Instance->ScheduleLocalNotifications();
    EXPECT_THAT(client.reminders, ElementsAre(testing::Key(test.Evaluate("@lblGasTankRefilled"))));
    test.Run("resume");
    EXPECT_TRUE(client.reminders.empty());

    test.Run("tap Modules\nwait 3\ntap Buy\nwait silver < 50000");
    profile.Settings().pushForFuel = false;
    profile.Settings().pushForDailyBonus = true;
    test.Run("pause");
    // The script uses up part of the 600 seconds of delivery, so 591 to 605 pass. The bonus is at
    // most a day, 86400 seconds, away. Fuel is absent because its setting is off.
    EXPECT_THAT(client.reminders,
                ElementsAre(Pair(test.Evaluate("@lblItemDelivered"), AllOf(Gt(590), Le(605))),
                            Pair(test.Evaluate("@lblDailyBonusNotification"), Le(24 * 3600))));
}

TEST_F(PushTest, AFailedRegistrationSchedulesNothingAndMessagesKeepTheirTokenOutOfTheLog) {
    test.Run(R"(
        allow "OnFailedToRegisteredForPushNotifications"
        data options PushwooshSettings {"appCode": "app", "authToken": "api-token"}
        player Fuel 1
        start
    )");
    test.Host().Get<IProfile>().Settings().pushForFuel = true;
    // The failure is only logged and isPushWooshInitialized stays false, so neither pause
    // schedules the fuel reminder and no tags are sent.
    client.failed("no service");
    test.Run("pause\nresume\npause");
    EXPECT_TRUE(client.reminders.empty());
    EXPECT_EQ(Received(), "");

    PushwooshRequestManager& requests = *PushNotifications::Instance->pwRequestManager;
    test.Run("resume");
    requests.StartRoutine(requests.CreateMessage(Value::List({1})));
    // Storing the response is Post's last step, so once the preference exists the request is
    // complete. A deletion stores none and is awaited through the log.
    ASSERT_TRUE(test.Host().RunUntil([] { return Preferences::Current().Has("prevPushwooshResponse"); }));
    EXPECT_EQ(
        Received(),
        R"(/json/1.3/createMessage{"request":{"application":"app","auth":"api-token","notifications":[1]}})");
    requests.StartRoutine(requests.DeleteMessageApiRequest("m1"));
    ASSERT_TRUE(test.Host().RunUntil([&] { return log.Contains("deleting message, response"); }));
    EXPECT_EQ(Received(), R"(/json/1.3/deleteMessage{"request":{"auth":"api-token","message":"m1"}})");
    EXPECT_FALSE(log.Contains("api-token"));
}

TEST_F(HangarServicesTest, APurchaseAndAFirstBattleAreReportedAndAVideoDoublesItsRewardOnce) {
    test.Run(R"(
        player Ads {"afterBattleScreen": {"show": true}}
        player Silver 50000
        start
        tap Modules
        wait 3
        tap Buy
        wait silver < 50000
        press Escape
        wait window = MainMenu
    )");
    EXPECT_THAT(log.Text(), HasSubstr(R"("eventCategory":"Module Buying ","eventAction":"Bought)"));
    // The profile offers a video only after a battle, so another screen's is refused, and so is
    // this one until a battle has been fought.
    EXPECT_FALSE(Accepts("/ads/watching/finished", "delivery")) << "not offered";
    EXPECT_FALSE(Accepts("/ads/watching/finished", "afterBattle")) << "no battle yet";

    test.Run(
        "include parts/enter-battle\nwait bots > 0\nwait 10\ndestroy bot\nwait kills = 1\ninclude "
        "parts/leave-battle");
    EXPECT_THAT(log.Text(), HasSubstr(R"("eventCategory":"Join Battle ")"));
    EXPECT_THAT(log.Text(), HasSubstr(R"("eventCategory":"Leave Battle ")"));
    // Cancelling does not use up the offer: the finished video still pays, and only a second one
    // is refused.
    EXPECT_TRUE(Accepts("/ads/watching/canceled", "afterBattle"));
    test.Run("remember before experience");
    EXPECT_TRUE(Accepts("/ads/watching/finished", "afterBattle"));
    test.Run("expect experience > $before");
    EXPECT_FALSE(Accepts("/ads/watching/finished", "afterBattle"));
}

TEST_F(HangarServicesTest, AnExpiredQuestIsReportedOnce) {
    test.Run("level 5\nstart\ntap Quests\nwait window = QuestsWindow\nwait 1");
    EXPECT_GT(AnalyticsData::QuestsLoad().size(), 1u);
    EXPECT_THAT(log.Text(), testing::Not(HasSubstr("Failed")));

    // Stores a quest that will be reported as failed, one with id 99 that must be passed over, and
    // an entry -1 whose first field is not a number.
    Preferences::Current().SetText(AnalyticsData::AnalyticsQuestsKey,
                                   R"({"1": ["5", "Play 5"], "99": ["5", "Gone 1"], "-1": ["soon", "All"]})");
    for (int sync = 0; sync < 2; ++sync)
        AnalyticsData::QuestsSync(test.Host().Get<QuestsProfileDataModel>(), test.Host().Get<IProfile>());
    const std::string text = log.Text();
    EXPECT_THAT(text, HasSubstr(R"(Completion {"Quest":{"Play 5":"Failed"}})"));
    // The first failure of all is at the place of the last one for Play 5, so the second sync has
    // not reported it again.
    EXPECT_EQ(text.find("Failed Quest"), text.rfind("Failed Quest Play 5"));
    EXPECT_THAT(text, testing::Not(HasSubstr("Gone 1")));
}

TEST_F(HangarServicesTest, MoneyIsCountedByTheGameService) {
    test.Run("start\nwait 1");
    // The counters are stored per player and event, and may already be above zero, so the checks
    // compare differences.
    const auto count = [player = test.Host().Get<IProfile>().ID()](const char* event) {
        return Preferences::Current().GetInt(Format("GameService/{0}/{1}", player, event));
    };
    const auto change = [](int gold, int silver) {
        Dispatcher::Send(EventId::ProfileMoneyChange, MoneyEvent{gold, silver});
    };
    // The events carry totals, not changes. This one sets the base: 1000 silver, and gold 0.
    change(0, 1000);
    const int spent = count("silver_spent"), earned = count("gold_earned");
    // Silver falls from 1000 to 900, so 100 is spent. Gold rises from an unknown total, so its 40
    // are not earned; the later step from 40 to 45 counts 5.
    change(40, 900);
    EXPECT_EQ(count("silver_spent"), spent + 100);
    EXPECT_EQ(count("gold_earned"), earned) << "a total of 0 counts as unknown";
    change(45, 900);
    EXPECT_EQ(count("gold_earned"), earned + 5);
}
