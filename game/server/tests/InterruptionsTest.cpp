// Whatever happens on the way between the client and the server, both agree afterwards.
#include <atomic>
#include <mutex>

#include "engine/base/Random.h"
#include "engine/rooms/RoomClient.h"
#include "game/model/records/ConsumableProfileData.h"
#include "game/server/tests/ServerWorld.h"
#include "servers/game/GameServer.h"
#include "servers/game/Requests.h"
#include "servers/game/Secret.h"
#include "servers/game/tests/RawConnection.h"
#include "servers/game/tests/TrainedCatalogue.h"

using namespace engine;

namespace {

// Buy expects one purchase to add kPackSize to the count of this consumable, so both numbers must
// match what the server's catalogue sells.
constexpr int kConsumable = 2, kPackSize = 3;
constexpr std::int64_t kSilver = 1'000'000;
constexpr std::string_view kPassword = "a long password";

/// A real server behind a line that treats each request as badly as it can.
class BadLine {
public:
    // The settings are kept because Restart builds each later server from them, with the same
    // database file, key and clock. The clock lambda reads the member at each call, so a running
    // server sees a change of line.clock at once.
    BadLine(const std::string& folder, std::uint64_t seed)
        : settings{.file = folder + "/players.db",
                   .catalogue = TrainedCatalogue(folder),
                   .key = kKey,
                   .clock = [this] { return clock.load(); }},
          server(std::make_unique<GameServer>(settings)),
          random(seed) {}

    std::string Url() const { return "http://127.0.0.1:" + std::to_string(line.Port()); }
    GameServer& Server() { return *server; }

    /// What was held back arrives, and from now on nothing goes wrong.
    void Mend() {
        // The lock waits for a request that Pass is still handling, so one that is being held back
        // is in the list before the list is emptied. The exchange leaves the list empty, so a
        // second Mend sends nothing twice. The responses are dropped, as those clients were reset
        // earlier.
        const std::scoped_lock lock(mutex);
        isBad = false;
        for (const std::string& request : std::exchange(late, {}))
            Forward(request);
    }
    void Break() { isBad = true; }

    // Declared before the settings and the server, whose clock callback reads it. The test moves
    // it to let time pass for the server without running frames.
    std::atomic<double> clock = static_cast<double>(DateTime::UtcNow().ToUnix());

private:
    // kFates is the upper bound for the draw, which the draw leaves out, so a new fate must stand
    // before it.
    enum Fate { Delivered, Cut, WithoutResponse, Late, Repeated, ServerEndsBefore, ServerEndsAfter, kFates };

    void Pass(TestServer::Client& client) {
        const std::scoped_lock lock(mutex);
        // On a good line nothing is drawn, so only requests on a bad line use up random numbers.
        const Fate fate = isBad ? static_cast<Fate>(random.Int(0, kFates)) : Delivered;
        if (fate == Late) late.push_back(client.request);
        if (fate == ServerEndsBefore) Restart();
        // In these three cases the server has not seen the request when the client loses its
        // connection. A Late one still reaches it, with the next Mend.
        if (fate == Cut || fate == Late || fate == ServerEndsBefore) return client.Reset();
        if (fate == Repeated) Forward(client.request);
        // A Repeated request was already forwarded once, so the server handles it twice and the
        // client gets the second response.
        const std::string response = Forward(client.request);
        if (fate == ServerEndsAfter) Restart();
        // The server has done its work here, but to the client this looks the same as Cut.
        if (fate == WithoutResponse || fate == ServerEndsAfter) return client.Reset();
        client.Send(response);
    }

    std::string Forward(std::string request) const {
        // The header goes in at the first line break, right after the request line. It makes the
        // server close the connection when it is done, and the empty part that follows ends the
        // loop below. The client's signature covers the body only, so it still fits.
        request.insert(request.find("\r\n"), "\r\nConnection: close");
        RawConnection connection(server->Port());
        connection.Send(request);
        std::string response;
        for (std::string part; !(part = connection.Receive()).empty();)
            response += part;
        return response;
    }

    void Restart() {
        // The old server must be gone before the new one opens the same database file. A plain
        // assignment would build the new one first.
        server.reset();
        server = std::make_unique<GameServer>(settings);
    }

    const GameServer::Settings settings;
    std::unique_ptr<GameServer> server;
    std::mutex mutex;  // guards the members below, and the server
    Random random;
    std::vector<std::string> late;
    std::atomic<bool> isBad = false;
    TestServer line{[this](TestServer::Client& client) { Pass(client); }};  // last: it uses the others
};

struct Interruptions : testing::TestWithParam<int>, ServerWorld {
    BadLine line{folder.Path(), static_cast<std::uint64_t>(GetParam())};
    // A generator of its own, so that the number of requests on the bad line does not change which
    // actions the test chooses.
    Random random{static_cast<std::uint64_t>(GetParam()) + 1000};
    std::int64_t packsBought = 0;

    // The line is still good here, so the start and both saves go through. The two accounts must
    // exist before the first round, because LogIn picks one of their addresses.
    void SetUp() override {
        UseServer(line.Url());
        Dispatcher::Send(EventId::ProfileServerChoosed, EventInfo_SimpleEvent());
        RunUntil([] { return GameData::ServerDataReceived(); });
        Save();
        line.Server().Run([](Call& call) {
            for (const char* name : {"ann", "bob"}) {
                const std::int64_t id = Player::Create(call);
                call.database.Run("UPDATE players SET email = ?, password = ? WHERE id = ?",
                                  {std::string(name) + "@example.org", HashPassword(kPassword), id});
            }
            // The two new players are among these, so Buy has money to spend whichever account a
            // log-in has chosen.
            const Value players = call.database.Run("SELECT id FROM players");
            for (const Value& player : players.Items())
                call.PlayerById(player["id"].ToLong()).Set("Silver", kSilver);
        });
        Save();
    }

    bool Save() {
        // Empty means no answer yet and false means a failed save, so the wait ends on either
        // answer.
        std::optional<bool> isSaved;
        profile->SaveToServer([&](Http::IResponse*, bool success) { isSaved = success; });
        RunUntil([&] { return isSaved.has_value(); });
        return *isSaved;
    }
    /// Like a player who presses the button until it works.
    void Insist(const std::function<void(Http::Manager::Result)>& press) {
        // A refusal counts as done, because the server has answered. Only a failure without one
        // leads to another press. The presses are not limited, but RunUntil throws if a single one
        // gets no result.
        for (bool isDone = false; !isDone;) {
            std::optional<bool> result;
            press([&](bool isSuccess, Http::IResponse& response) {
                result = isSuccess || response.IsRefused();
            });
            RunUntil([&] { return result.has_value(); });
            isDone = *result;
        }
    }

    int Packs() const {
        const auto* owned = profile->ConsumableInventory().Find(kConsumable);
        return owned ? (*owned)->count : 0;
    }
    // One purchase must count once. With 3 in stock, a first press whose response is lost and a
    // second that arrives twice must still give 6, not 9 or 12.
    void Buy() {
        const int before = Packs();
        Insist([this](const Http::Manager::Result& result) {
            const auto request = http.CreateRequest("/shop/buyConsumable");
            request->Form().Add("consumableId", std::to_string(kConsumable));
            http.StartAsyncRequest(
                request, [result](Http::IResponse& response) { result(true, response); },
                [result](Http::IResponse& response) { result(false, response); });
        });
        // Held-back copies of the purchase arrive now, before the count is compared, so a copy
        // that counted again would show.
        line.Mend();
        Save();
        EXPECT_EQ(Packs(), before + kPackSize) << "however often he had to press";
    }
    void ChangeSettings() {
        // One to three changes, each saved on the bad line. The result of Save is ignored, since a
        // failed save is part of the test. An older save may have been held back and reach the
        // server after a newer one.
        for (int change = random.Int(1, 4); change > 0; --change) {
            profile->Settings().invert = random.Int(0, 2) == 1;
            profile->Settings().fireOnDoubleTap = random.Int(0, 2) == 1;
            Save();
        }
        line.Mend();
        Pass(21);  // a save without a response is repeated
        // The condition itself sends a request, so each check asks again until one succeeds.
        RunUntil([this] { return Post("/statistics/friends").successes == 1; });
    }
    void Fight() {
        BattleServer& battles = container.Get<BattleServer>();
        battles.PrepareToBattle();
        Room room;
        room.name = std::to_string(random.Next());
        room.properties = Value::Table({{"mp", 1401}, {"lv", 100}, {"gm", 1}});
        // Only the arrival of an answer matters here; the battle goes on whether the start
        // succeeded or not.
        std::optional<bool> isStarted;
        battles.StartBattle(room, *profile->InstalledVehicleUpgrades(), {}, {}, true, true,
                            [&](bool success) { isStarted = success; });
        RunUntil([&] { return isStarted.has_value(); });
        // Two minutes of battle pass for the server, although the client has run only the frames
        // needed for the start.
        line.clock = line.clock + 120;
        battles.Kill(101, 5);
        battles.EndBattle("", {});
        // Frames ten times as long as usual let 600 seconds of game time pass within the 3000
        // steps, instead of 60, which leaves room for repeated reports.
        RunUntil([&] { return !battles.IsWaitingForBattleEnd(); }, 0.2);
        line.Mend();
        Pass(21);  // a report without a response is repeated
        RunUntil([&] { return !battles.IsWaitingForBattleEnd(); });
    }
    // The session may move to the other player or stay. ExpectAgreement looks the player up by the
    // session, so it fits both.
    void LogIn() {
        const std::string email = random.Int(0, 2) == 0 ? "ann@example.org" : "bob@example.org";
        Insist([&](const Http::Manager::Result& result) { http.Login(email, kPassword, result); });
        line.clock = line.clock + 60;  // only so many attempts a minute
    }

    void ExpectAgreement(const std::string& what) {
        SCOPED_TRACE(what);
        // The line must be good by now, as one failed save ends the check.
        ASSERT_TRUE(Save());
        line.Server().Run([&](Call& call) {
            // The database knows a session by the hash of its token, so the client's token is
            // hashed for the search. The ASSERT below leaves only this lambda, before values of
            // the wrong player are compared.
            const Value session = call.database.First("SELECT player FROM sessions WHERE name = ?",
                                                      {HashSecret(http.SessionToken())});
            ASSERT_EQ(profile->ID(), session["player"].ToInt());
            const Player& player = call.PlayerById(profile->ID());
            EXPECT_EQ(profile->Silver(), player["Silver"].ToInt());
            EXPECT_EQ(profile->Gold(), player["Gold"].ToInt());
            EXPECT_EQ(profile->Experience(), player["Experience"].ToInt());
            EXPECT_NEAR(profile->Fuel(), player["Fuel"].ToDouble(), 0.1);
            EXPECT_EQ(profile->Settings().invert, player["Invert"].ToBool());
            EXPECT_EQ(profile->Settings().fireOnDoubleTap, player["FireOnDoubleTap"].ToBool());
            const Value owned = player["Consumables"][std::to_string(kConsumable)]["count"];
            EXPECT_EQ(Packs(), owned.ToInt());
        });
    }
};

}  // namespace

TEST_P(Interruptions, LeaveBothSidesInAgreement) {
    constexpr std::pair<const char*, void (Interruptions::*)()> kActions[] = {
        {"a purchase", &Interruptions::Buy},
        {"settings", &Interruptions::ChangeSettings},
        {"a battle", &Interruptions::Fight},
        {"a log-in", &Interruptions::LogIn}};
    // Stops at the first failure, since later rounds would start from sides that already disagree.
    for (int round = 0; round < 12 && !HasFailure(); ++round) {
        const auto& [name, act] = kActions[random.Int(0, std::size(kActions))];
        // The line is bad only during the action. Some actions mend it themselves to check their
        // result, but LogIn does not, hence the Mend afterwards.
        line.Break();
        (this->*act)();
        line.Mend();
        // The computer sleeps, or its clock is put right.
        line.clock = line.clock + std::array{0, 3600, -3600, 100 * 86400, -100 * 86400}[random.Int(0, 5)];
        // The check comes after the clock has moved, so the save in it meets a server whose time
        // may have jumped by up to 100 days either way.
        ExpectAgreement(Format("round {0}: {1}", round, name));
    }
}
// The end of the range is left out, so the seeds are 1 to 5, each with up to 12 rounds.
INSTANTIATE_TEST_SUITE_P(Seeds, Interruptions, testing::Range(1, 6));
