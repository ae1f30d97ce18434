// What the server offers its features, shown with a feature that only these tests have.
#include "engine/base/Object.h"
#include "servers/game/Ranking.h"
#include "servers/game/tests/GameServerTest.h"
#include "servers/game/tests/TimeZone.h"

using engine::Value;
using testing::ElementsAre;

namespace {

// The receiver earns before the sender pays. When the sender is too poor, the exception of Pay
// comes after both changes to the receiver, so the server has to roll back the whole call.
void Gift(Call& call) {
    Player& receiver = call.PlayerById(call.form.Number("to"));
    receiver.Earn(Value::Table({{"currency", "Gold"}, {"value", 20}}));
    receiver.Set("Greeting", call.pathTail);
    call.player->Pay(Value::Table({{"currency", "Gold"}, {"value", 20}}));
}

// The attempt is counted before the request can fail, so refused requests use up the allowance
// too.
void Poll(Call& call) {
    if (!call.CountAttempt("poll", {100, 60})) throw Refusal{Http::Error::PlayerBanned, true};
    Require(call.form["fail"].empty());
}

// call.now is the moment at which the week ended, even when the job runs later; the test of the
// catching up relies on this.
void CountWeek(Call& call) {
    call.database.Run("INSERT INTO testWeeks VALUES (?)", {call.now});
}

void ScoreBattle(Call& call, const BattleOutcome& battle) {
    Ranking(call.database, "test").Add(call.player->Id(), battle.kills);
}

// Fails when the response is ready and the changes are in it. A response that already has an error
// is let through, or the answer to this very failure would fail again.
void FailLate(Call& call, Value&) {
    if (!call.form["failLate"].empty() && !call.response.Has("error")) throw engine::Error("it fails late");
}

// The constructor registers the feature before main runs, so servers started by the tests already
// have its paths, table and job.
const RegisterFeature testFeature({.name = "test",
                                   .requests = {{"/test/gift/*", Access::Player, Gift},
                                                {"/test/poll", Access::Player, Poll}},
                                   .migrations = {"CREATE TABLE testWeeks (ended REAL)"},
                                   .jobs = {{"testWeeks", kWeek, CountWeek}},
                                   .onChangesSent = FailLate,
                                   .onBattleEnd = ScoreBattle});

struct FeatureSupport : GameServerTest {
    // Run hands the call to the server, and a job that has become due is done before the query, so
    // moving now and querying is enough to see its rows.
    Value Query(std::string_view sql) {
        Value rows;
        server->Run([&](Call& call) { rows = call.database.Run(sql); });
        return rows;
    }
};

}  // namespace

TEST_F(FeatureSupport, ChangesToAnotherPlayerReachHimOnceOrAreRolledBack) {
    SignedClient other = NewClient();
    const SignedClient::Fields to{{"to", std::to_string(other.player)}};
    // The sender goes from 25 to 5 Gold, which is too little for the second gift. The receiver
    // must end at 45 and keep the first greeting, decoded from the path.
    EXPECT_EQ(client.Ask("/test/gift/good%20luck", to)["profileChanges"]["Gold"].ToInt(), 5);
    EXPECT_EQ(client.Ask("/test/gift/more", to)["error"].ToInt(), 3000);
    EXPECT_EQ(client.Ask("/test/gift/x", {{"to", "999"}})["error"].ToInt(), 1000);
    Restart();
    // A restart renews the address of the fixture's own client; other clients have to be given it.
    other.url = client.url;

    const Value changes = other.Ask("/test/poll")["profileChanges"];
    EXPECT_EQ(changes["Gold"].ToInt(), 45);
    EXPECT_EQ(changes["Greeting"].ToText(), "good luck");
    EXPECT_FALSE(other.Ask("/test/poll").Has("profileChanges"));
}

TEST_F(FeatureSupport, ARequestThatFailedLateMakesNoRevision) {
    SignedClient other = NewClient();
    const auto give = [](SignedClient& who, const SignedClient& to, const char* failLate) {
        return who.Ask("/test/gift/x", {{"to", std::to_string(to.player)}, {"failLate", failLate}});
    };
    EXPECT_EQ(give(client, other, "1")["error"].ToInt(), 1002);
    EXPECT_EQ(give(other, client, "")["status"].ToInt(), 1);
    // 25 + 20 = 45. If the gift that failed late had been kept, 20 would have been paid before and
    // 25 would be left.
    EXPECT_EQ(client.Ask("/test/poll")["profileChanges"]["Gold"].ToInt(), 45);
}

TEST_F(FeatureSupport, RequestsThatOnlyReadWriteNothing) {
    // Work that is due is done and written by this request, before the log is read for comparison.
    client.Profile();
    const std::string log = settings.file + "-wal", before = engine::ReadFile(log);
    now += 300;
    EXPECT_EQ(client.Ask("/test/poll")["status"].ToInt(), 1);
    EXPECT_EQ(Has("Gold"), 25);
    // Compared outside the macro, so that a failure doesn't print the binary content of the log.
    EXPECT_TRUE(engine::ReadFile(log) == before);
}

TEST_F(FeatureSupport, RefusedAttemptsCount) {
    // 100 refused attempts at the same moment reach the limit, so the next request is turned away
    // although it has no fault of its own.
    for (int i = 0; i < 100; ++i)
        ASSERT_FALSE(client.Ask("/test/poll", {{"fail", "1"}}).Has("banned")) << i;
    EXPECT_TRUE(client.Ask("/test/poll").Has("banned"));
    now += 1;
    EXPECT_EQ(client.Ask("/test/poll")["status"].ToInt(), 1);
}

TEST_F(FeatureSupport, JobsCatchUpOnTheTimeThatTheServerWasOff) {
    Report(Begin("room"), {Event(0, "end")});
    constexpr double kMonday = 1800230400;  // the first after `now`
    now = kMonday - 1;
    EXPECT_EQ(Query("SELECT * FROM testWeeks").Size(), 0u);
    EXPECT_EQ(Query("SELECT * FROM battles").Size(), 1u);

    // Five weeks after the first Monday, six weeks have ended. Each row has its own Monday as the
    // time, and the second start must add none.
    now = kMonday + 5 * kWeek.seconds;
    for (int start = 0; start < 2; ++start) {
        Restart();
        const Value weeks = Query("SELECT ended FROM testWeeks");
        ASSERT_EQ(weeks.Size(), 6u);
        EXPECT_EQ(weeks[1]["ended"].ToDouble(), kMonday + kWeek.seconds);
    }
    EXPECT_EQ(Query("SELECT * FROM battles").Size(), 0u) << "old battles are pruned";
}

TEST_F(FeatureSupport, AWeekThatBeganInAnotherTimeZoneEndsOnce) {
    constexpr double kMonday = 1800230400, kHour = 3600;
    // Monday begins at 05:00 UTC in New York and, 13 hours ahead, at 11:00 UTC on Sunday in
    // Auckland.
    for (const auto& [rule, midnight] :
         {std::pair(TimeZone::kNewYork, kMonday + 5 * kHour), {TimeZone::kAuckland, kMonday - 13 * kHour}}) {
        // The server first runs in the old zone, three days before the Monday, so it has already
        // planned the week's end there. It is then stopped, so that the next start meets a new
        // zone.
        now = kMonday - 3 * kDay.seconds;
        Restart();
        Query("DELETE FROM testWeeks");
        server.reset();
        const TimeZone zone(rule);
        // One second before local midnight nothing has ended, at midnight one week has, and a day
        // later it is still one: the end planned in the old zone must not count as well.
        for (const auto& [time, weeks] :
             {std::pair(midnight - 1, 0u), {midnight, 1u}, {kMonday + kDay.seconds, 1u}}) {
            now = time;
            Restart();
            EXPECT_EQ(Query("SELECT * FROM testWeeks").Size(), weeks) << rule << " " << time;
        }
        server.reset();
    }
}

TEST_F(FeatureSupport, AClockThatWasAheadHoldsUpNothing) {
    const auto weeks = [this] { return Query("SELECT * FROM testWeeks").Size(); };
    int level = 0;
    // Three hours stay within reach of ordinary waits, while 400 days put sessions, battles and
    // jobs far into the future.
    for (const double ahead : {3 * 3600.0, 400 * kDay.seconds}) {
        now += ahead;
        ASSERT_TRUE(client.Start());
        Report(Begin("room"), {Event(0, "end", kWon)});
        Give(client, "Silver", 100000);
        // The module's wait begins by the wrong clock, so its end lies in the future once the
        // clock is right.
        ASSERT_EQ(client.Ask("/shop/buyModule", {{"tankId", "1"}, {"module", "Cannon"}})["status"].ToInt(),
                  1);

        now -= ahead;
        Restart();
        ASSERT_TRUE(client.Start()) << "its session is the latest";
        const Value battle = Begin("room");
        now += 300;
        EXPECT_EQ(Report(battle, {Event(0, "end", kWon)})["stats"]["silverBase"].ToInt(), SilverFor(300, 0));
        // The cannon is finished in both rounds, so the level goes to 1 and then to 2. A wait
        // dated ahead must not hold it up.
        EXPECT_EQ(client.Profile()["Tanks"]["1"]["moduleLevels"]["Cannon"].ToInt(), ++level);
        const std::size_t before = weeks();
        // The week that ended in the wrong future must not swallow this one, nor may it be counted
        // twice.
        now += kWeek.seconds;
        EXPECT_EQ(weeks(), before + 1);
    }
}

TEST_F(FeatureSupport, AClockThatIsPutRightWhileTheServerRunsHoldsUpNothing) {
    now += 400 * kDay.seconds;
    client.Ask("/test/poll");
    // The ban is to last an hour, but its end is 400 days too late once the clock is put right;
    // the last request expects no ban.
    server->Run([&](Call& call) { call.PlayerById(client.player).SetState("chatBanEnd", call.now + 3600); });
    now -= 400 * kDay.seconds;
    client.Ask("/test/poll");
    const std::string copy = settings.file + ".backup3";
    EXPECT_TRUE(engine::FileExists(copy)) << "today's copy of the players";
    EXPECT_EQ(
        client.Ask("/chat/load/messages", {{"payload", R"({"country": {}})"}})["country"]["ban"].ToInt(), 0);
}

TEST_F(FeatureSupport, ABattleScoresOnceAndTiesHaveAnOrder) {
    const Value battle = Begin("room");
    // The same report arrives twice, and the two kills must still give a score of 2, not 4.
    for (int repeat = 0; repeat < 2; ++repeat)
        Report(battle, {Event(0, "kill"), Event(1, "kill"), Event(2, "end", kWon)});
    server->Run([&](Call& call) {
        Ranking ranking(call.database, "test");
        EXPECT_EQ(ranking.Score(client.player), 2);
        ranking.Set(9, 2);
        ranking.Set(8, 7);
        ranking.Set(7, 0);
        Ranking(call.database, "other").Set(6, 100);
        std::vector<std::int64_t> owners;
        // Owner 8 leads with 7 points. From the second place on come the two with 2 points and
        // then the one with 0. Range and Place have to agree about the tie.
        for (const Ranking::Entry& entry : ranking.Range(2, 10)) {
            owners.push_back(entry.owner);
            EXPECT_EQ(ranking.Place(entry.owner), entry.place);
        }
        EXPECT_THAT(owners, ElementsAre(client.player, 9, 7));
        // Owner 6 has a score in the other ranking alone, and an owner without a place gets 0.
        EXPECT_EQ(ranking.Place(6), 0);
    });
}

TEST_F(FeatureSupport, AFeaturesOwnFilesExtendOptionsAndExistingPlayers) {
    ChangeCatalogue("options/test.json", R"({"GameData": {"extra": 7}})");
    // The player was made before this file existed, so the default has to reach players who are
    // already stored.
    engine::WriteFile(settings.catalogue + "/player/test.json", R"({"Stickers": 3})");
    Restart();
    const Value gameData = client.Ask("/options/load")["options"]["GameData"];
    EXPECT_EQ(gameData["extra"].ToInt(), 7);
    EXPECT_TRUE(gameData.Has("maxPlayers"));
    EXPECT_EQ(Has("Stickers"), 3);
}
