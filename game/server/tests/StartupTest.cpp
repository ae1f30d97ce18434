/*
 * Checks how the client starts: from the choice of a server, through the startup request, to the
 * moment the game has its data or the player sees a message. Choose sets the address and sends the
 * event that begins this, and the tests then run frames until GameData reports the data or a
 * message appears. Good supplies a complete response, from which the invalid ones are made by
 * changing one entry. The last test uses a real GameServer instead of a scripted one and goes on
 * to a whole battle.
 */
#include <gmock/gmock.h>

#include "engine/rooms/RoomClient.h"
#include "game/server/tests/ServerWorld.h"
#include "servers/game/GameServer.h"
#include "servers/game/tests/TrainedCatalogue.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Client = TestServer::Client;

namespace {

struct StartupTest : testing::Test, ServerWorld {
    void Choose(const std::string& url) {
        UseServer(url);
        // Cleared before the event, so that the messages checked later belong to this attempt
        // alone.
        neighbours.messages.clear();
        Dispatcher::Send(EventId::ProfileServerChoosed, EventInfo_SimpleEvent());
    }
    // A response with everything the start needs. "important" is 0, so the version does not force
    // an update, and the options are those of the model tests.
    Value Good() const {
        return Value::Table({{"status", 1},
                             {"version", Value::Table({{"version", "0"}, {"important", 0}, {"market", ""}})},
                             {"time", DateTime::UtcNow().ToUnix()},
                             {"location", Value::Table({{"country_code", "RU"}})},
                             {"playerId", 77},
                             {"playerPrivilege", 1},
                             {"token", "very secret"},
                             {"options", ParseJson(kOptions)}});
    }
};

}  // namespace

TEST_F(StartupTest, StartupResponseStartsTheGame) {
    std::string received;
    TestServer server([&](Client& client) {
        received = client.Body();
        AnswerSigned(client, WriteJson(Good()));
    });
    Listen({EventId::ServerDataReceived});
    // The startup request begins a new session, so a token left from before must not be sent with
    // it, which is checked below.
    http.SetSessionToken("of an earlier try");
    Choose(server.Url(""));
    RunUntil([] { return GameData::ServerDataReceived(); });
    EXPECT_THAT(Heard(), ElementsAre("ServerDataReceived"));
    EXPECT_THAT(neighbours.messages, IsEmpty());
    // The system information is the first field, a JSON object in escaped form.
    EXPECT_THAT(received, testing::StartsWith("SystemInfo=%7B%22deviceType%22"));
    EXPECT_THAT(received, Not(HasSubstr("token")));
    // The client turns the country code into lower case: "RU" was sent.
    EXPECT_EQ(gameData->CountryCode(), "ru");
    // The version "0" in the response means there is no newer one, and it ends up as an empty
    // text.
    EXPECT_EQ(gameData->Version(), "");
    EXPECT_EQ(profile->ID(), 77);
    EXPECT_EQ(http.SessionToken(), "very secret");
    EXPECT_EQ(GameData::vehicleInfos.Size(), 3u);

    // The data is already there, so choosing a server again only leaves a line in the log. No
    // frames run before the check, so the client must refuse at once.
    Choose(server.Url(""));
    EXPECT_TRUE(WasLogged("Break double loading"));
    EXPECT_THAT(log + httpLog.lines, Not(HasSubstr("very secret")));
}

TEST_F(StartupTest, InvalidStartupResponsesShowAnError) {
    // Puts another value, by default an empty one, at one place in a good response. A slash in the
    // key leads one level down, as in "options/TanksData". The text is written here once and the
    // handler keeps it.
    const auto without = [this](std::string_view key, const Value& instead = {}) {
        return [body = WriteJson(With(Good(), key, instead))](Client& client) { AnswerSigned(client, body); };
    };
    // Each case must lead to exactly one message. The status of the response decides between most
    // of them: 502 and 503 mean unavailable, 403 another secret. A 503 with a message of its own
    // shows that text instead. A good signature with an incomplete body gives ServerDataError.
    const struct {
        std::string name;
        std::function<void(Client&)> server;
        const char* message;
    } cases[] = {
        {"a gateway", [](Client& client) { client.Answer(502, ""); }, "ServerUnavailable"},
        {"an update",
         [](Client& client) { client.Answer(503, R"({"status":0,"error":1503,"message":"Back at 8"})"); },
         "Back at 8"},
        {"an update without a word", [](Client& client) { client.Answer(503, "soon"); }, "ServerUnavailable"},
        {"an error", [](Client& client) { client.Answer(500, ""); }, "NTPConnectionError"},
        {"another secret", [](Client& client) { client.Answer(403, ""); }, "WrongSecret"},
        {"a page", [](Client& client) { client.Answer(200, "<html>"); }, "NTPConnectionError"},
        {"a ban", [](Client& client) { AnswerSigned(client, R"({"status":0,"error":4000})"); },
         "lblBannedMsg"},
        {"no version", without("version"), "ServerDataError"},
        {"no time", without("time"), "ServerDataError"},
        {"no location", without("location"), "ServerDataError"},
        {"no player", without("playerId"), "ServerDataError"},
        {"no options", without("options"), "ServerDataError"},
        {"options of another kind", without("options", 5), "ServerDataError"},
        {"no vehicles", without("options/TanksData"), "ServerDataError"},
        {"no connection", [](Client& client) { client.Reset(); }, "RetryConnectQuestion"},
    };
    // All cases share one world. This works because none of them delivers the data, after which a
    // further choice would be ignored.
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        TestServer server(test.server);
        Choose(server.Url(""));
        RunUntil([this] { return !neighbours.messages.empty(); });
        EXPECT_THAT(neighbours.messages, ElementsAre(test.message));
        EXPECT_FALSE(GameData::ServerDataReceived());
    }
    EXPECT_THAT(log, Not(HasSubstr("very secret")));
    // Answers the question left by the last case, so "no connection" must stay at the end of the
    // table. No means the player gives up and the game quits.
    neighbours.answered(IMessageBox::Answer::No);
    RunUntil([this] { return world.IsQuitting(); });
}

struct BrokenFeature {
    void Read(Value&) { throw Error("broken feature"); }
};

TEST_F(StartupTest, AFailingFeatureIsReportedToTheServerAndTheStartGoesOn) {
    BrokenFeature feature;
    // Subscribed before the start, so the exception is thrown while the client hands out the
    // server's data.
    container.Get<IServerDataSource>().GameServerDataProcessor().Subscribe({&feature, &BrokenFeature::Read});
    std::string report;
    // Set after the report is written and read before the report is looked at, so the test sees
    // the whole text although the handler works on another thread.
    std::atomic<bool> isReported = false;
    TestServer server([&](Client& client) {
        if (client.Path() == "/player/log") {
            report = client.Body();
            isReported = true;
        }
        AnswerSigned(client, WriteJson(Good()));
    });
    Choose(server.Url(""));
    // The start and the report do not wait for each other, so the test waits for both.
    RunUntil([&] { return GameData::ServerDataReceived() && isReported; });
    EXPECT_THAT(report, HasSubstr("action=GameData.ReceiveServerData"));
    EXPECT_THAT(report, HasSubstr("broken%20feature"));
    EXPECT_THAT(neighbours.messages, IsEmpty());
}

TEST_F(StartupTest, PlayerCanRetryAnUnresponsiveServer) {
    std::atomic<int> requests = 0;
    TestServer server([&](Client& client) {
        // The first request stays open without an answer, and the repeated one is served.
        if (++requests == 1)
            client.Hold();
        else
            AnswerSigned(client, WriteJson(Good()));
    });
    Choose(server.Url(""));
    // Time is counted only once the request has arrived; otherwise the 9 seconds could begin too
    // early.
    RunUntil([&] { return requests == 1; });
    Pass(9);
    EXPECT_THAT(neighbours.messages, IsEmpty());
    // After 9 seconds nothing is shown and after 11 the question is there, so the limit lies
    // between the two.
    Pass(2);
    ASSERT_THAT(neighbours.messages, ElementsAre("RetryConnectQuestion"));
    // Yes sends the startup request again, which is the second one for the handler above.
    neighbours.answered(IMessageBox::Answer::Yes);
    RunUntil([] { return GameData::ServerDataReceived(); });
}

TEST_F(StartupTest, AForcedUpdateNeedsNothingElse) {
    TestServer server([](Client& client) {
        // There is no time, player or options here. Without "important" set to 1 this would be a
        // ServerDataError.
        AnswerSigned(client,
                     R"({"status":1,"version":{"version":"2.0","important":1,"market":"http://store"}})");
    });
    Listen({EventId::ServerDataReceived});
    Choose(server.Url(""));
    RunUntil([] { return GameData::ServerDataReceived(); });
    EXPECT_TRUE(gameData->ImportantUpdate());
    EXPECT_EQ(gameData->MarketURL(), "http://store");
    // The data counts as received, but the event is not sent, so the rest of the game does not
    // start on data it lacks.
    EXPECT_THAT(Heard(), IsEmpty());
    EXPECT_THAT(neighbours.messages, IsEmpty());
}

TEST_F(StartupTest, RealServerHandlesStartupAndABattle) {
    // Signs with the same key as the client and keeps its database in the test's own folder, so
    // each run begins with a new player.
    GameServer server(
        {.file = folder.Path() + "/players.db", .catalogue = TrainedCatalogue(folder.Path()), .key = kKey});
    Choose(server.Url());
    RunUntil([] { return GameData::ServerDataReceived(); });
    EXPECT_THAT(neighbours.messages, IsEmpty());
    EXPECT_FALSE(profile->AppGuid().empty());

    std::optional<bool> saved;
    profile->SaveToServer([&](Http::IResponse*, bool success) { saved = success; });
    RunUntil([&] { return saved.has_value(); });
    ASSERT_TRUE(*saved);
    EXPECT_THAT(profile->PlayerName(), HasSubstr("Recruit"));
    EXPECT_EQ(profile->Silver(), 1000);
    ASSERT_TRUE(profile->InstalledVehicleInfo());
    EXPECT_EQ(profile->InstalledVehicleInfo()->ModuleUpgradesMaxLevel(ModuleType::Cannon), 5);
    EXPECT_FALSE(profile->EULA());
    // The profile is not touched here; the acceptance shows because the server's response carries
    // the change back.
    EXPECT_EQ(Post("/player/eula/accept").successes, 1);
    EXPECT_TRUE(profile->EULA());

    BattleServer& battles = container.Get<BattleServer>();
    // No battle is played, so its counters are set by hand before the report is made.
    neighbours.overall.Set("ProperEndBattle", 1);
    neighbours.overall.Set("GivenDamage", 700);
    battles.PrepareToBattle();
    Room room;
    room.name = "room";
    room.properties = Value::Table({{"mp", 1401}, {"lv", 100}, {"gm", 1}});
    bool isStarted = false;
    battles.StartBattle(room, *profile->InstalledVehicleUpgrades(),
                        profile->InstalledUserVehicle()->GetRealParameters(), {}, true, true,
                        [&](bool success) { isStarted = success; });
    // Waits for success, not just for an answer: a failed start leaves isStarted false and
    // RunUntil throws.
    RunUntil([&] { return isStarted; });
    EXPECT_EQ(profile->Fuel(), 9);
    EXPECT_EQ(battles.BonusOptions().healthBonusChance, 30);
    EXPECT_GT(battles.Names().size(), 20u);
    battles.Kill(101, 5);
    battles.EndBattle("", [](bool success) { EXPECT_TRUE(success); });
    // No frame has run since EndBattle, so the report cannot have been answered yet. Once the
    // waiting ends, the result is the server's.
    EXPECT_TRUE(battles.IsWaitingForBattleEnd());
    RunUntil([&] { return !battles.IsWaitingForBattleEnd(); });
    EXPECT_EQ(battles.Result().frags, 1);
    EXPECT_GT(battles.Result().silverBase, 200);
    // The player started with 1000 and bought nothing, so the reward must be the whole difference:
    // a base of 250 would give 1250.
    EXPECT_EQ(profile->Silver(), 1000 + battles.Result().silverBase);
    EXPECT_EQ(log.find("error"), log.npos);
}
