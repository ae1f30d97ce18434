// The real game in a battle of ten vehicles.
#include <benchmark/benchmark.h>
#include <chrono>
#include <malloc.h>

#include "engine/base/tests/Allocations.h"
#include "engine/graphics/Graphics.h"
#include "engine/system/Device.h"
#include "game/playtest/Playtest.h"
#include "game/playtest/battle/BattleMeter.h"
#include "game/playtest/bench/FrameHooks.h"
#include "game/settings/Settings.h"

using namespace playtest;

namespace {

constexpr const char* kIntoBattle = "start\ninclude parts/enter-battle\nautopilot 50";

// As in the game's program, before the first thread starts.
[[maybe_unused]] const bool kHeapIsTuned = (engine::TuneHeap(), true);

template <class T>
double Median(std::vector<T> values) {
    std::ranges::sort(values);
    return static_cast<double>(values[values.size() / 2]);
}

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
    const FrameHooks counter(
        test.Host(), [&] { before = allocations; }, [&] { perFrame.push_back(allocations - before); });
    for (auto _ : state)
        test.Run("wait 120");
    const BattleFigures& figures = test.Host().meter->Figures();
    Report(state, "ms of CPU per game second", 1000 * figures.cpuSeconds / figures.seconds, 6);
    Report(state, "ms of the worst frame", 1000 * figures.worstFrameSeconds, 4);
    Report(state, "allocations of the median frame", Median(perFrame), 4);
}
BENCHMARK(BattleWithoutDrawing)->Iterations(1)->Unit(benchmark::kSecond);

void BattleDrawnAtTheLowestLevel(benchmark::State& state) {
    const engine::TemporaryFolder folder;
    Playtest test({.screenshots = folder.Path(), .lockstep = false});
    test.Run("start");
    auto& settings = test.Host().Get<VQ::Settings>();
    settings.SetGraphicsLevel(GraphicsLevel::LowQuality);
    settings.SetQuality();
    engine::Graphics& graphics = engine::Graphics::Current();
    const auto draw = [&] {
        graphics.DrawFrame();
        graphics.Screenshot();  // waits for the rasterizer
    };
    draw();
    Report(state, "ms from the battle button to driving", MillisecondsOf([&] {
               test.Run("include parts/enter-battle");
               draw();
           }),
           2500);
    test.Run("autopilot 50");
    std::vector<double> frames, submits;
    for (auto _ : state) {
        test.Run("wait 1");
        frames.push_back(MillisecondsOf(draw));
        submits.push_back(1000 * graphics.LastFrame().mainThreadSeconds);
    }
    Report(state, "ms per frame", Median(frames), 28);
    Report(state, "ms to submit a frame", Median(submits), 1);
    Report(state, "MB at most", engine::PeakMegabytes(), 370);
}
BENCHMARK(BattleDrawnAtTheLowestLevel)->Iterations(60);

void TwentyBattles(benchmark::State& state) {
    Playtest test({.lockstep = false});
    test.Run(
        "data options GameData/battleDuration 20\ndata options GameData/isProlongTimeEnabled false\n"
        "data rewards experience/perMinute 0\ndata rewards experience/perDamage 0\ndata rewards "
        "experience/perKill 0\n"
        "data rewards experience/byPlace/* 0\ndata rewards maxPerMinute/experience 0\n"  // at level 1 no window comes between
        "data maps */fuelRequired 0\nstart");
    std::vector<double> heap;
    for (auto _ : state) {
        test.Run("include parts/whole-battle");
        heap.push_back(static_cast<double>(mallinfo2().uordblks) / (1 << 20));
    }
    Report(state, "MB of heap growth after the third", heap.back() - heap[2], 1);
}
BENCHMARK(TwentyBattles)->Iterations(20)->Unit(benchmark::kSecond);

}  // namespace
