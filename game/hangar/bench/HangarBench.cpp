// How long the hangar keeps the player waiting.
#include <benchmark/benchmark.h>
#include <ctime>

#include "game/hangar/shops/VehicleShop.h"
#include "game/hangar/stage/HangarVehicle.h"
#include "game/playtest/Playtest.h"

using namespace playtest;

namespace {

// Seconds and nanoseconds become one number: 2 s and 500000 ns give 2000.5.
double MillisecondsOn(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

/// The main thread's time for the longest frame.
class WorstFrame : public engine::Object {
public:
    explicit WorstFrame(Client& client) {
        client.BeforeFrame.Add(this, &WorstFrame::Begin);
        client.AfterFrame.Add(this, &WorstFrame::End);
    }
    double milliseconds = 0;

private:
    // Processor time of the calling thread, so time spent asleep or blocked within a frame doesn't
    // count.
    void Begin() { began = MillisecondsOn(CLOCK_THREAD_CPUTIME_ID); }
    void End() { milliseconds = std::max(milliseconds, MillisecondsOn(CLOCK_THREAD_CPUTIME_ID) - began); }
    double began = 0;
};

void OpeningTheHangarsWindows(benchmark::State& state) {
    Playtest test({.lockstep = false});
    test.Run("data economy store/isOpen true\nlevel 4\nstart\nwait 2");
    for (auto _ : state) {
        for (const std::string button :
             {"Vehicles", "Modules", "Camouflage", "Decals", "Wallet/Gold", "Wallet/Fuel",
              "Offers/DailyBonus", "Offers/Wheel", "Offers/Vip", "Battle"}) {
            // A new one for each button, so that a slow window doesn't colour the next one's
            // figure.
            const WorstFrame frame(test.Host());
            test.Run("tap " + button + "\nwait 1");
            // Read before Escape is pressed, which keeps the closing of the window out of the
            // figure.
            state.counters["ms " + button] = frame.milliseconds;
            state.counters["ms " + button + " goal"] = 4;
            test.Run("press Escape\nwait window = MainMenu\nwait 1");
        }
    }
}
BENCHMARK(OpeningTheHangarsWindows)->Iterations(1)->Unit(benchmark::kSecond);

void TheNextTankInTheShop(benchmark::State& state) {
    Playtest test({.lockstep = false});
    test.Run("start\ntap Vehicles\nwait 1");
    double worst = 0;
    for (auto _ : state) {
        // The ids must follow each other without a gap, since the first one without a cell ends
        // the loop.
        for (int id = 2; VehicleShop::Instance->FindCell(id); ++id) {
            // Elapsed time here, not processor time: waiting for the model is part of what is
            // measured.
            const double began = MillisecondsOn(CLOCK_MONOTONIC);
            VehicleShop::Instance->FindCell(id)->Select();
            while (VehicleShop::Instance->HangarVehicleInView()->IsLoading())
                test.Run("wait 0.05");
            worst = std::max(worst, MillisecondsOn(CLOCK_MONOTONIC) - began);
        }
    }
    state.counters["ms of the slowest"] = worst;
    state.counters["ms of the slowest goal"] = 10;
}
BENCHMARK(TheNextTankInTheShop)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
