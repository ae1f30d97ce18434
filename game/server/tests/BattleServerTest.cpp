/*
 * Checks how battle events, reports and balances survive slow, lost, late and refused answers.
 * SetUp starts battle 5 in a full room; a test then causes events, moves the clock with Pass and
 * answers the waiting requests by hand. Clearing the list of requests stands for answers that
 * never come, and calling a kept request's callback for one that comes too late. The last two
 * tests need no server: they check the accuracy of a result and the shares of the controllers.
 */
#include <gmock/gmock.h>

#include "engine/rooms/RoomClient.h"
#include "engine/system/Files.h"
#include "game/app/Events.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/model/tests/shared/ModelWorld.h"
#include "game/ports/IBattleEntry.h"
#include "game/ports/IScoreCounter.h"
#include "game/server/BattleServer.h"
#include "game/server/ControllerTimes.h"

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// One object serves both interfaces, with fixed values: team 1 and a score of 3 to 2.
struct Entry : Object, IBattleEntry, IScoreCounter {
    void SetMainVehicle(std::shared_ptr<UserVehicle>) override {}
    int MatchedTeam() const override { return 1; }
    std::string RealtimeRoomVersion() const override { return "1e"; }
    int FriendTeamScore() const override { return 3; }
    int EnemyTeamScore() const override { return 2; }
};

/// Battles against a server that answers by hand.
struct BattleServerTest : testing::Test, ModelWorld {
    Entry entry;
    BattleServer* battles = nullptr;
    std::vector<bool> ends;

    void SetUp() override {
        // The folder is set before anything is loaded and the neighbours are bound before
        // BattleServer is created, so that it finds them all.
        UseProfileFolder(folder.Path());
        LoadAll();
        container.Bind<IBattleEntry>().Instance(entry);
        container.Bind<IScoreCounter>().Instance(entry);
        container.Bind<BattleServer>();
        battles = &container.Get<BattleServer>();
        Begin(true);
    }
    void TearDown() override { UseProfileFolder(""); }
    void Join(bool isFull, bool isReportLost = false) {
        battles->PrepareToBattle();
        // Fails the stored report that PrepareToBattle has just sent, before the start of the new
        // battle is requested.
        if (isReportLost) server.Answer("", false);
        Room room;
        room.properties = Value::Table({{"mp", 1401}, {"lv", 2}, {"gm", 1}});
        battles->StartBattle(room, VehicleUpgrades(1), {}, {{4, 2}}, true, isFull, {});
    }
    void Begin(bool isFull, std::string_view answer = R"({"battleId": 5, "bots": {"names": []}})") {
        Join(isFull);
        // Kept before the answer, because the request leaves the list with it.
        start = (*server.requests.front())["json"];
        server.Answer(answer);
    }
    void End(std::string_view cause = "") {
        battles->EndBattle(cause, [this](bool success) { ends.push_back(success); });
    }
    /// The paths in the batch that waits for its answer.
    std::vector<std::string> Sent() {
        std::vector<std::string> paths;
        for (const auto& request : server.requests) {
            for (const auto& [name, value] : request->form.Fields()) {
                if (name == "events[]") paths.emplace_back(ParseJson(value)["path"].ToText());
            }
        }
        return paths;
    }
    std::string start;
    TemporaryFolder folder;
};

}  // namespace

TEST_F(BattleServerTest, EventsAreBatchedAndKeptUntilAcknowledged) {
    battles->StartTimer(3);
    battles->Death(7);
    // Brackets the interval between batches: nothing has gone out after 19.5 s, but the batch has
    // by 20.5 s.
    Pass(19.5);
    EXPECT_THAT(Sent(), IsEmpty());
    Pass(1);
    EXPECT_THAT(Sent(), ElementsAre("/battle/death")) << "a full room has begun already";
    const Value event = ParseJson((*server.requests[0])["events[]"]);
    EXPECT_EQ(event["eventId"].ToInt(-1), 0);
    EXPECT_TRUE(event["stats"].Has("clientArmor "));
    battles->Kill(8, 10);
    Pass(30);
    EXPECT_EQ(server.requests.size(), 1u) << "one at a time";
    // A failed batch isn't dropped: the death goes out again within 2.5 s, now together with the
    // kill that had to wait.
    server.Answer("{}", false);
    Pass(2.5);
    EXPECT_THAT(Sent(), ElementsAre("/battle/death", "/battle/kill"));
    server.Answer();
    Pass(25);
    EXPECT_THAT(Sent(), IsEmpty());

    const Value report = ParseJson(start);
    EXPECT_EQ(report["map"].ToText(), "scnb_vl2_1");
    // The fallback of 5 differs from the expected 0, so a missing key fails the test too.
    EXPECT_EQ(report["timeStarted"].ToInt(5), 0);
    EXPECT_EQ(report["consumablesInBattle"]["4"].ToText(), "2");
    EXPECT_EQ(report["player"]["armor"].ToText(), "0");
}

TEST_F(BattleServerTest, TheBalanceCountsWhatTheServerHasNotHeardOf) {
    noBattle.isOpen = true;
    battles->Death(7);
    Pass(20.5);
    // Spends the gold in the profile first and then tells the battle, as two separate steps.
    const auto buy = [this](int gold) {
        ASSERT_TRUE(profile->WriteoffBalance(VQ::Price::Gold(gold)));
        battles->BuyRespawnBonus(BonusType::Attack, gold);
    };
    server.Answer(R"({"profileChanges": {"Gold": 10}})");
    EXPECT_EQ(profile->Gold(), 10);
    battles->Death(7);
    Pass(20.5);
    buy(2);
    profile->ReplenishBalance(VQ::Price::Gold(1));
    Dispatcher::Send(EventId::ItemTaken, ItemTakenEvent{BonusType::Gold, 1, -1});
    // This batch left before the purchase and the pickup, so the server's 10 is corrected to 10 -
    // 2 + 1 = 9.
    server.Answer(R"({"profileChanges": {"Gold": 10}})");
    EXPECT_EQ(profile->Gold(), 9);
    profile->ReplenishBalance(VQ::Price::Silver(50));
    Dispatcher::Send(EventId::ItemTaken, ItemTakenEvent{BonusType::Silver, 50, -1});
    const int silver = profile->Silver();
    // An answer that doesn't belong to the battle's batches must not undo what is still
    // unreported: both balances stay as they are.
    profile->Update(
        ParseJson(R"({"revision": 99, "profileChanges": {"Gold": 10, "Silver": 7}})"));  // a save's
    EXPECT_EQ(profile->Gold(), 9);
    EXPECT_EQ(profile->Silver(), silver);
    Pass(20.5);
    // The batch has now reported the purchase and the gold, so 9 is taken as it is. The silver
    // isn't in the server's number yet: 7 + 50 = 57.
    server.Answer(R"({"profileChanges": {"Gold": 9, "Silver": 7}})");
    EXPECT_EQ(profile->Gold(), 9);
    EXPECT_EQ(profile->Silver(), 57) << "it is paid at the end";
    battles->Death(7);
    Pass(20.5);
    // A whole profile replaces the gold, but the silver picked up is still added: 6 + 50 = 56.
    server.Answer(R"({"profile": {"data": {"Gold": 8, "Silver": 6}}})");  // another device has saved
    EXPECT_EQ(profile->Gold(), 8);
    EXPECT_EQ(profile->Silver(), 56);
    End();
    Pass(0.5);
    // The answer to the end includes the silver, so 300 is taken without the 50.
    server.Answer(R"({"profileChanges": {"Silver": 300}})");
    EXPECT_EQ(profile->Silver(), 300);
}

TEST_F(BattleServerTest, LatePayIsSeenInTheNextBattle) {
    End();
    Pass(0.5);
    server.requests.clear();
    // The first round has the purchase still unsent when the late answer comes; in the second its
    // batch is already on its way.
    for (const bool isBatchUnderWay : {false, true}) {
        noBattle.isOpen = false;
        Join(true, isBatchUnderWay);
        ASSERT_THAT(Sent(), testing::Contains("/battle/end"));
        // The report is taken out so that the start of battle 6 is answered first, and put back
        // below to be answered late.
        const auto late = server.requests.front();
        server.requests.erase(server.requests.begin());
        noBattle.isOpen = true;
        server.Answer(R"({"battleId": 6, "profileChanges": {"Gold": 10, "Silver": 100}})");
        ASSERT_TRUE(profile->WriteoffBalance(VQ::Price::Gold(2)));
        battles->BuyRespawnBonus(BonusType::Attack, 2);
        if (isBatchUnderWay) Pass(20.5);
        server.requests.insert(server.requests.begin(), late);
        // The late pay raises the gold to 11. With the purchase unsent, 11 - 2 = 9 is shown at
        // once. With its batch under way the gold stays at 10 - 2 = 8 until that batch is answered
        // with 9. The silver is 300 either way.
        server.Answer(R"({"profileChanges": {"Gold": 11, "Silver": 300}})");
        if (isBatchUnderWay) {
            EXPECT_EQ(profile->Gold(), 8) << "the server may have heard of the purchase or not";
            server.Answer(R"({"profileChanges": {"Gold": 9}})");
        }
        EXPECT_EQ(profile->Gold(), 9);
        EXPECT_EQ(profile->Silver(), 300);
    }
}

TEST_F(BattleServerTest, TheEndIsTriedFourTimes) {
    neighbours.overall.Set("ProperEndBattle", 1);
    battles->Death(7);
    End();
    // The battle is still waited for before each of the four answers, so it is the fourth failure
    // that releases the player, with a single callback.
    for (int i = 0; i < 4; ++i) {
        EXPECT_TRUE(battles->IsWaitingForBattleEnd());
        Pass(0.5);
        ASSERT_THAT(Sent(), ElementsAre("/battle/death", "/battle/end"));
        server.Answer("{}", false);
    }
    EXPECT_FALSE(battles->IsWaitingForBattleEnd());
    EXPECT_THAT(ends, ElementsAre(false));
    EXPECT_THAT(neighbours.messages, ElementsAre("lblResultPending"));
    // The stored report rests for at least 10 s after the last failure and is sent again by 30 s.
    Pass(10);
    EXPECT_THAT(Sent(), IsEmpty());
    Pass(20);
    EXPECT_THAT(Sent(), ElementsAre("/battle/death", "/battle/end")) << "the stored report is sent later";
}

// Unlike the quick failures of the test before, one that took 10.5 s isn't followed by further
// attempts while the player waits.
TEST_F(BattleServerTest, ASilentServerDelaysTheHangarOnce) {
    End();
    Pass(10.5);  // until the connection times out
    server.Answer("{}", false);
    EXPECT_FALSE(battles->IsWaitingForBattleEnd());
    EXPECT_THAT(ends, ElementsAre(false));
}

TEST_F(BattleServerTest, UnsentReportsAreResentAtTheNextStart) {
    battles->Death(7);
    End();
    Pass(0.5);
    server.requests.clear();  // the game is killed here
    Dispatcher::Send(EventId::ServerDataReceived);
    EXPECT_THAT(Sent(), ElementsAre("/battle/death", "/battle/end"));
    EXPECT_EQ((*server.requests.front())["battleId"], "5");
    // Keeps the request, and with it its callback, after the answer has removed it from the list.
    const auto late = server.requests.front();
    server.Answer();
    Dispatcher::Send(EventId::ServerDataReceived);
    EXPECT_THAT(Sent(), IsEmpty());

    Begin(true, R"({"battleId": 6})");
    End();
    Pass(0.5);
    server.requests.clear();
    FakeServer::Response answer("{}");
    // Battle 5's report is acknowledged a second time while battle 6's is stored; only a report
    // with the matching battle may be dropped.
    late->success(answer);
    Dispatcher::Send(EventId::ServerDataReceived);
    EXPECT_THAT(Sent(), ElementsAre("/battle/end")) << "the late answer was for the battle before";
}

TEST_F(BattleServerTest, AReportWaitsForItsPlayer) {
    const int id = profile->ID();
    End();
    Pass(0.5);
    server.requests.clear();
    Dispatcher::Send(EventId::ServerDataReceived);
    ASSERT_THAT(Sent(), ElementsAre("/battle/end"));
    profile->SetID(id + 1);  // somebody else's log-in was faster
    // A refusal that arrives under another player's id doesn't discard the report. It isn't sent
    // for that player, and goes out once the first id is back.
    server.Answer(R"({"status": 0})", false);
    Dispatcher::Send(EventId::ServerDataReceived);
    EXPECT_THAT(Sent(), IsEmpty());
    profile->SetID(id);
    Dispatcher::Send(EventId::AfterHangarInit);
    EXPECT_THAT(Sent(), ElementsAre("/battle/end"));
}

TEST_F(BattleServerTest, ABattleThatWasCutShortIsEndedLaterButNotWhileItRuns) {
    neighbours.overall.Set("Frags", 2);
    battles->Kill(8, 10);
    // The battle still runs, so its events must not be taken for leftovers. Preparing the next
    // battle closes it, with an end that nobody reported.
    Dispatcher::Send(EventId::ServerDataReceived);
    EXPECT_THAT(Sent(), IsEmpty());
    battles->PrepareToBattle();
    EXPECT_THAT(Sent(), ElementsAre("/battle/kill", "/battle/end"));

    EXPECT_THAT(neighbours.added, IsEmpty());
    // The totals grow only when the server has acknowledged the report, here by the 2 frags of the
    // battle.
    server.Answer();
    ASSERT_EQ(neighbours.added.size(), 1u) << "nobody else has added it to the player's totals";
    EXPECT_EQ(neighbours.added[0].At("Frags"), 2);
}

TEST_F(BattleServerTest, TheNextBattleNeedsNoReportOfTheLast) {
    End();
    for (int i = 0; i < 4; ++i) {
        Pass(0.5);
        server.Answer(R"({"status": -1})", false);
    }
    EXPECT_FALSE(battles->IsWaitingForBattleEnd());
    Join(true);
    // The old report and the new start wait side by side, so an unanswered report doesn't hold up
    // the battle.
    ASSERT_EQ(server.requests.size(), 2u);
    EXPECT_THAT(Sent(), ElementsAre("/battle/end"));
    EXPECT_TRUE(battles->IsWaitingForBattleEnd());
    // Status -1 keeps the report for another attempt, while status 0 further down is a refusal
    // that drops it.
    server.Answer(R"({"status": -1})", false);
    server.Answer(R"({"battleId": 6})");

    Dispatcher::Send(EventId::ServerDataReceived);
    EXPECT_THAT(Sent(), ElementsAre("/battle/end")) << "nobody has heard it yet";
    server.Answer(R"({"status": 0})", false);
    Dispatcher::Send(EventId::ServerDataReceived);
    EXPECT_THAT(Sent(), IsEmpty()) << "the server doesn't want it";
}

TEST_F(BattleServerTest, AStartWithoutAResponseIsRepeatedAsItWas) {
    Join(true);
    const std::string first = server.requests.front()->form.Encoded();
    server.Answer("", false);
    Pass(2.5);
    // The repeated start must be equal field by field, and the id in its answer is the one the end
    // is reported with.
    EXPECT_EQ(server.requests.front()->form.Encoded(), first);
    server.Answer(R"({"battleId": 6})");
    End();
    Pass(0.5);
    EXPECT_EQ((*server.requests.front())["battleId"], "6");
}

TEST_F(BattleServerTest, ResponsesForAnEarlierBattleAreIgnored) {
    battles->Death(7);
    Pass(21);
    const auto late = server.requests.front();
    server.requests.clear();
    battles->PrepareToBattle();
    server.Answer();  // the stored report of the first battle
    Begin(false, R"({"battleId": 6})");
    battles->StartTimer(3);
    // The second call adds nothing: a single "/battle/begin" is expected below.
    battles->StartTimer(4);
    battles->Kill(8, 10);
    FakeServer::Response answer("{}");
    // Acknowledges the death of battle 5 while battle 6 has events of its own, which must all
    // still be sent.
    late->success(answer);
    End();
    Pass(0.5);
    EXPECT_THAT(Sent(), ElementsAre("/battle/begin", "/battle/kill", "/battle/end"));
    server.Answer(R"({"result": {"place": 2, "award": {"currency": "Gold", "value": 3}},
                      "stats": {"hits": 3, "shoots": 8, "mileage": 1.5, "isNewbie": true}})");
    EXPECT_THAT(ends, ElementsAre(true));
    const BattleResult& result = battles->Result();
    EXPECT_EQ(result.place, 2);
    EXPECT_EQ(result.award, VQ::Price::Gold(3));
    EXPECT_EQ(result.Accuracy(), 38) << "37.5 rounds to the even neighbour";
    EXPECT_TRUE(result.isNewbie);
}

TEST_F(BattleServerTest, ABattleWithoutAStartIsNotRecorded) {
    // An id of 0 means that no battle was started: its events are dropped, and the end fails at
    // once without a request.
    Begin(false, R"({"battleId": 0})");
    battles->Death(7);
    End();
    EXPECT_THAT(ends, ElementsAre(false));
    EXPECT_FALSE(battles->IsWaitingForBattleEnd());
    Pass(30);
    EXPECT_THAT(Sent(), IsEmpty());
}

TEST(BattleResult, AccuracyHandlesEdgeCases) {
    // Without shots the accuracy is 0, or 100 if there are hits. It isn't capped: 3 of 2 gives
    // 150. One hit in 200 is 0.5 percent and rounds to the even 0.
    for (const auto& [hits, shots, accuracy] :
         {std::tuple(0, 0, 0), {3, 0, 100}, {1, 2, 50}, {3, 2, 150}, {1, 200, 0}}) {
        BattleResult result;
        result.hits = hits;
        result.shoots = shots;
        EXPECT_EQ(result.Accuracy(), accuracy) << hits << " of " << shots;
    }
}

TEST(ControllerTimes, MouseDrivenTouchControlsCountAsMouse) {
    ControllerTimes times;
    times.Start(100, ControllerKind::Keyboard);
    times.Activate(102, ControllerKind::Mouse);
    times.Activate(104, ControllerKind::Custom);
    times.Activate(107, ControllerKind::Keyboard);
    times.Activate(108, ControllerKind::Custom);
    // Of 10 s, the keyboard has 100 to 102 and 107 to 108, which is 3. The mouse has 102 to 104
    // and also the custom controls that follow it until 107, which is 5. The custom controls after
    // the keyboard, 108 to 110, count for themselves: 2.
    EXPECT_EQ(times.Stop(110, ControllerKind::Custom),
              Value::Table({{"Keyboard", 0.3f}, {"Mouse", 0.5f}, {"Custom", 0.2f}}));
}
