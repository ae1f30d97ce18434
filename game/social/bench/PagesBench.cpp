// The longest frame while the hangar builds, shows and scrolls pages of 100 rows.
#include <benchmark/benchmark.h>

#include "engine/interface/Canvas.h"
#include "engine/interface/CanvasDrawing.h"
#include "engine/scene/World.h"
#include "game/playtest/Playtest.h"
#include "game/playtest/bench/FrameHooks.h"

using namespace playtest;

namespace {

// Reported beside each result for comparison; a longer frame doesn't fail the benchmark.
constexpr double kGoalMilliseconds = 6;

void UpdateMeshes() {
    for (engine::Canvas* canvas : engine::World::Current().FindAll<engine::Canvas>()) {
        if (canvas->IsRoot()) canvas->Drawing().Update();
    }
}

/// Reports the CPU time of the longest frame, including the interface's meshes and glyphs. Nothing is rendered.
void Measure(benchmark::State& state, Playtest& test, const std::string& what, std::string_view script) {
    double begin = 0, longest = 0;
    // The hooks refer to begin and longest, so the timer is declared after them and is destroyed
    // before them.
    const FrameHooks timer(
        test.Host(), [&] { begin = ThreadSeconds(); },
        [&] {
            // Runs before the clock is read, so that its cost belongs to the frame. Frames of 4, 9
            // and 5 ms leave 0.009 s in longest, reported as 9.
            UpdateMeshes();
            longest = std::max(longest, ThreadSeconds() - begin);
        });
    test.Run(script);
    const std::string name = "ms of the worst frame: " + what;
    state.counters[name] = 1000 * longest;
    state.counters[name + " goal"] = kGoalMilliseconds;
}

void PagesOfAHundredRows(benchmark::State& state) {
    Playtest test({.lockstep = false});
    test.Run("level 5\nstart\ncrowd 99\nrestart");
    // Done outside the loop, or the first measured frame would also pay for these meshes.
    UpdateMeshes();  // of the main menu
    for (auto _ : state) {
        Measure(state, test, "building the leaderboards", "wait 6");
        Measure(state, test, "leaderboard of friends",
                "tap Leaderboard\ntap Area/Previous\nwait count:Friends/PlayerRow = 100\nwait 2\ndrag List 0 "
                "300\nwait 1\ntap Close");
        Measure(
            state, test, "chat of the country",
            "tap Chat\nwait count:Country/MessageRow = 50\ncrowd 50\nwait count:Country/MessageRow = 100\n"
            "drag List 0 300\nwait 6");
        // Starts in the chat that the script before it left open, so the order of the measurements
        // matters.
        Measure(state, test, "chat's list of friends",
                "tap FriendsTab\nwait count:FriendRow >= 99\ndrag List 0 300\nwait 6");
    }
}
// One iteration, because the game isn't restarted within the loop and a second round would begin
// inside the chat.
BENCHMARK(PagesOfAHundredRows)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
