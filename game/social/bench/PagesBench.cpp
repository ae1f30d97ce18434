// The longest frame while the hangar builds, shows and scrolls pages of 100 rows.
#include <benchmark/benchmark.h>

#include "game/playtest/Playtest.h"

using namespace playtest;

namespace {

constexpr double kGoalMilliseconds = 8;

void Measure(benchmark::State& state, Playtest& test, const std::string& what, std::string_view script) {
    test.Host().TakeLongestFrame();
    test.Run(script);
    const std::string name = "ms of the worst frame: " + what;
    state.counters[name] = 1000 * test.Host().TakeLongestFrame();
    state.counters[name + " goal"] = kGoalMilliseconds;
}

void PagesOfAHundredRows(benchmark::State& state) {
    Playtest test;
    test.Run("level 5\nstart\ncrowd 99\nrestart");
    for (auto _ : state) {
        Measure(state, test, "building the leaderboards", "wait 15");
        Measure(state, test, "leaderboard of friends",
                "tap Leaderboard\ntap Area/Previous\ntap Area/Previous\nwait count:Friends/PlayerRow = 100\nwait 2\ndrag List 0 300\nwait 1\ntap Close");
        Measure(state, test, "chat of the country",
                "tap Chat\nwait count:Country/MessageRow = 50\ncrowd 50\nwait count:Country/MessageRow = 100\n"
                "drag List 0 300\nwait 6");
        Measure(state, test, "chat's list of friends",
                "tap FriendsTab\nwait count:FriendRow >= 99\ndrag List 0 300\nwait 11");
    }
}
BENCHMARK(PagesOfAHundredRows)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
