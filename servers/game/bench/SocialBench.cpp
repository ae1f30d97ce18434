/*
 * Measures single social requests against a large database by calling RequestProcessor directly.
 * Crowd fills the database once with players, messages, friendships and leaderboard entries, then
 * sends requests as one reader whose session it has inserted. Both benchmarks go through Measure
 * and share that crowd, so the reader's revision carries on from one to the other.
 */
#include <benchmark/benchmark.h>
#include <chrono>

#include "engine/base/Format.h"
#include "engine/system/Files.h"
#include "servers/game/RequestProcessor.h"
#include "servers/game/Secret.h"
#include "servers/game/tests/RevisionOf.h"

namespace {

constexpr int kPlayers = 10'000, kMessages = 100'000, kFriends = 20;
// Player 5,000, in the middle of the crowd by experience.
constexpr std::int64_t kReader = kPlayers / 2;
constexpr double kNow = 1.8e9;

/// A crowded server, asked without the network.
struct Crowd {
    Crowd() {
        processor.Run(
            [](Call& call) {
                for (int i = 0; i < kPlayers; ++i)
                    Player::Create(call);
                // Everybody gets a different value: 12 for player 1, 60,000 for the reader.
                call.database.Run("UPDATE players SET data = json_set(data, '$.Experience', id * 12)");
                call.database.Run("INSERT INTO sessions (name, player, device, begun) VALUES (?, ?, '', 0)",
                                  {HashSecret("token"), kReader});
                // Nine of ten messages go to the country's channel. Each tenth goes to one of the
                // reader's friends in turn: message 10 to "friends/2/5000", message 200 to
                // "friends/1/5000". That makes 500 for each friend.
                for (int i = 1; i <= kMessages; ++i)
                    call.database.Run(
                        "INSERT INTO messages VALUES (?, ?, ?, 'Anybody up for a battle?', 0, 0)",
                        {i,
                         i % 10 ? "country/"
                                : engine::Format("friends/{0}/{1}", i / 10 % kFriends + 1, kReader),
                         i % kPlayers + 1});
                // The numbered parameters insert the friendship in both directions from one pair
                // of values. The ids 1 to 20 are those in the channel names above.
                for (int i = 1; i <= kFriends; ++i)
                    call.database.Run("INSERT INTO friendships VALUES (?1, ?2, 1), (?2, ?1, 1)",
                                      {kReader, i});
            },
            kNow);
        processor.Run(
            [](Call& call) {
                // Calls the leaderboards' own handler as if each player had finished a battle, so
                // the entries arise the way the feature makes them. It needs `call.player` set
                // first.
                for (std::int64_t id = 1; id <= kPlayers; ++id) {
                    call.player = &call.PlayerById(id);
                    for (const Feature& feature : Features()) {
                        if (feature.name == "leaderboards")
                            feature.onBattleEnd(call,
                                                {.experience = id, .start = {}, .end = {}, .stats = {}});
                    }
                }
            },
            kNow);
    }

    bool Ask(std::string_view path, const std::string& fields) {
        HttpRequest http;
        http.method = "POST";
        http.body = engine::Format("{0}&token=token&revision={1}", fields, revision);
        std::vector<PendingRequest> batch{{FindRequest(path), http, {}}};
        processor.Process(batch, kNow);
        // The next request must name the revision that this response brought, or the reader would
        // look out of date.
        revision = RevisionOf(batch[0].response->body);
        return batch[0].response->body.ends_with("\"status\":1}");
    }

    engine::TemporaryFolder folder;
    Catalogue catalogue{CATALOGUE};
    RequestProcessor processor{folder.Path() + "/players.db", catalogue, kNow};
    std::string revision = "1";
};

void Measure(benchmark::State& state, std::string_view path, const std::string& fields,
             double goalMilliseconds) {
    // Static, so that filling the database happens once, before the timed loop.
    static Crowd crowd;
    constexpr int kRequests = 200;
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < kRequests; ++i) {
            if (!crowd.Ask(path, fields)) return state.SkipWithError("the request was refused");
        }
        // The mean of the batch: 200 requests in 80 milliseconds give 0.4.
        state.counters["ms"] =
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() /
            kRequests;
        state.counters["ms goal"] = goalMilliseconds;
    }
}

void LeaderboardsAmong10000Players(benchmark::State& state) {
    Measure(state, "/statistics/setScore", "score=0", 5);
}
BENCHMARK(LeaderboardsAmong10000Players)->Unit(benchmark::kSecond)->Iterations(1);

void ChatPollAmong100000Messages(benchmark::State& state) {
    // The doubled braces stand for single ones. The reader knows messages up to 99,995, so only
    // four newer ones are in the country's channel; number 100,000 went to a friend's.
    Measure(state, "/chat/load/messages",
            engine::Format(R"(payload={{"country":{{"lastMessageId":{0}}},"friends":{{}}}})", kMessages - 5),
            0.4);
}
BENCHMARK(ChatPollAmong100000Messages)->Unit(benchmark::kSecond)->Iterations(1);

}  // namespace
