// The real game in the hangar and in battles of ten vehicles.
#include <benchmark/benchmark.h>
#include <chrono>
#include <ctime>
#include <malloc.h>

#include "engine/base/tests/Allocations.h"
#include "engine/graphics/Graphics.h"
#include "engine/system/Device.h"
#include "game/playtest/Playtest.h"
#include "game/playtest/battle/BattleMeter.h"
#include "game/playtest/bench/FrameHooks.h"
#include "game/playtest/bench/Shaders.h"
#include "game/settings/Settings.h"

using namespace playtest;

namespace {

// Measures what the game costs: CPU time and allocations of a battle that isn't drawn, time per
// frame of the hangar and of a battle that is, and heap growth over many battles. Each benchmark
// drives a Playtest by script text, does its preparation before the measured loop, and passes its
// figures to Report() together with a goal. The goals are only printed beside the figures; nothing
// here fails when one is missed.
constexpr const char* kIntoBattle = "start\ninclude parts/enter-battle\nautopilot 50";

// As in the game's program, before the first thread starts.
[[maybe_unused]] const bool kHeapIsTuned = (engine::TuneHeap(), true);

// Takes a copy, so sorting leaves the caller's order alone. Needs at least one value. Of an even
// number it takes the upper of the two in the middle: of 40 values the 21st.
template <class T>
double Median(std::vector<T> values) {
    std::ranges::sort(values);
    return static_cast<double>(values[values.size() / 2]);
}

// Time on the clock, not CPU time, so waiting for other threads counts.
template <class Action>
double MillisecondsOf(Action action) {
    const auto begin = std::chrono::steady_clock::now();
    action();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
}

void Report(benchmark::State& state, const std::string& name, double value, double goal) {
    state.counters[name] = value;
    state.counters[name + " goal"] = goal;
}

void BattleWithoutDrawing(benchmark::State& state) {
    Playtest test({.lockstep = false});
    test.Run(kIntoBattle);
    long before = 0;
    std::vector<long> perFrame;
    // Made after the battle has been entered, so frames spent loading don't count. It is declared
    // after the test and the two variables it refers to, and is thus destroyed, and unhooked,
    // before them.
    const FrameHooks counter(
        test.Host(), [&] { before = allocations; }, [&] { perFrame.push_back(allocations - before); });
    for (auto _ : state)
        test.Run("wait 120");
    const BattleFigures& figures = test.Host().meter->Figures();
    // For example, 0.78 s of CPU over 120 s of play are 6.5 ms per second.
    Report(state, "ms of CPU per game second", 1000 * figures.cpuSeconds / figures.seconds, 6.5);
    Report(state, "ms of the worst frame", 1000 * figures.worstFrameSeconds, 4);
    Report(state, "allocations of the median frame", Median(perFrame), 4);
}
BENCHMARK(BattleWithoutDrawing)->Iterations(1)->Unit(benchmark::kSecond);

void SetLowestLevel(Playtest& test) {
    auto& settings = test.Host().Get<VQ::Settings>();
    settings.SetGraphicsLevel(GraphicsLevel::LowQuality);
    settings.SetQuality();
}

void DrawFrame() {
    engine::Graphics::Current().DrawFrame();
    engine::Graphics::Current().Screenshot();  // waits for the rasterizer
}

/// On all cores together: where there is no GPU, they are the rasterizer.
double MedianCpuMillisecondsPerFrame(Playtest& test) {
    std::vector<double> frames;
    for (int i = 0; i < 40; ++i) {
        // Lets the game move on before the clock is read, so that only the drawing is measured.
        test.Run("wait 0.1");
        const std::clock_t begin = std::clock();
        DrawFrame();
        // std::clock() adds up the CPU time of all threads. With the million ticks per second of
        // POSIX, 105000 ticks are 105 ms.
        frames.push_back(1000.0 * static_cast<double>(std::clock() - begin) / CLOCKS_PER_SEC);
    }
    return Median(frames);
}

void HangarDrawnAtTheLowestLevel(benchmark::State& state) {
    // Comes before the test exists, because it may run this whole program again and waits for that
    // to end.
    CompileShaders();
    // Declared before the test, so the folder is still there when the test is destroyed.
    const engine::TemporaryFolder folder;
    Playtest test({.screenshots = folder.Path(), .lockstep = false});
    test.Run("start");
    SetLowestLevel(test);
    for (auto _ : state) {
        Report(state, "ms of CPU per frame", MedianCpuMillisecondsPerFrame(test), 105);
        test.Run("tap MainMenu/Settings\nwait window = SettingsWindow\nwait 1");
        Report(state, "ms of CPU per frame of the settings", MedianCpuMillisecondsPerFrame(test), 40);
    }
}
// One iteration only: the loop leaves the settings open, so a second round would no longer measure
// the bare hangar.
BENCHMARK(HangarDrawnAtTheLowestLevel)->Iterations(1);

void BattleDrawnAtTheLowestLevel(benchmark::State& state) {
    CompileShaders();
    const engine::TemporaryFolder folder;
    Playtest test({.screenshots = folder.Path(), .lockstep = false});
    test.Run("start");
    SetLowestLevel(test);
    // Gets the first frame of the hangar out of the way, so that its cost isn't added to the time
    // into battle.
    DrawFrame();
    // The time includes the first frame of the battle, not just the script that leads there.
    Report(state, "ms from the battle button to driving", MillisecondsOf([&] {
               test.Run("include parts/enter-battle");
               DrawFrame();
           }),
           2500);
    test.Run("autopilot 50");
    std::vector<double> frames, submits;
    for (auto _ : state) {
        test.Run("wait 1");
        frames.push_back(MillisecondsOf(DrawFrame));
        // Has to be read right after DrawFrame(), while the last frame is still the one just
        // timed.
        submits.push_back(1000 * engine::Graphics::Current().LastFrame().mainThreadSeconds);
    }
    Report(state, "ms per frame", Median(frames), 28);
    Report(state, "ms to submit a frame", Median(submits), 1);
    Report(state, "MB at most", engine::PeakMegabytes(), 370);
}
BENCHMARK(BattleDrawnAtTheLowestLevel)->Iterations(60);

void TwentyBattles(benchmark::State& state) {
    Playtest test({.lockstep = false});
    // The data is changed before "start", so the game comes up with it. Short battles without
    // extra time keep twenty of them bearable.
    test.Run(
        "data options GameData/battleDuration 20\ndata options GameData/isProlongTimeEnabled false\n"
        "data rewards experience/perMinute 0\ndata rewards experience/perDamage 0\ndata rewards "
        "experience/perKill 0\n"
        "data rewards experience/byPlace/* 0\ndata rewards maxPerMinute/experience 0\n"  // at level 1 no window comes between
        "data maps */fuelRequired 0\nstart");
    std::vector<double> heap;
    for (auto _ : state) {
        test.Run("include parts/whole-battle");
        // Counts bytes handed out by malloc and not yet freed, so memory that the allocator merely
        // keeps for reuse doesn't look like growth.
        heap.push_back(static_cast<double>(mallinfo2().uordblks) / (1 << 20));
    }
    // The first battles may fill caches that stay, so growth is counted from the third, heap[2],
    // to the last. This needs at least three iterations.
    Report(state, "MB of heap growth after the third", heap.back() - heap[2], 1);
}
BENCHMARK(TwentyBattles)->Iterations(20)->Unit(benchmark::kSecond);

}  // namespace
