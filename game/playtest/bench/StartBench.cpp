// From the program's start to the hangar or on into a battle, without a display.
#include <benchmark/benchmark.h>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "engine/system/Files.h"
#include "game/playtest/bench/Shaders.h"

namespace {

/// In a folder without a profile it is the very first start, though with compiled shaders, else a later one.
void StartTo(benchmark::State& state, const std::string& goal, const std::string& profile,
             double goalSeconds) {
    CompileShaders();
    setenv("VELLOA_PROFILE", profile.c_str(), 1);
    const std::string bin = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    FILE* output = popen((bin + "/game --offscreen --until " + goal).c_str(), "r");
    double seconds = 0, megabytes = 0;
    const int figures = std::fscanf(output, "%*s after %lf s, %lf MB", &seconds, &megabytes);
    if (pclose(output) != 0 || figures != 2) return state.SkipWithError("the game does not start");
    state.counters["seconds"] = seconds;
    state.counters["seconds goal"] = goalSeconds;
    state.counters["MB"] = megabytes;
    if (goal == "hangar")
        state.counters["MB goal"] = 235;  // 210 on Debian 12; newer graphics drivers take more
}

void FirstStart(benchmark::State& state) {
    for (auto _ : state) {
        const engine::TemporaryFolder folder;
        StartTo(state, "hangar", folder.Path(), 1.2);
    }
}
BENCHMARK(FirstStart)->Iterations(1)->Unit(benchmark::kSecond);

void FirstStartToABattle(benchmark::State& state) {
    for (auto _ : state) {
        const engine::TemporaryFolder folder;
        StartTo(state, "battle", folder.Path(), 1.9);
    }
}
BENCHMARK(FirstStartToABattle)->Iterations(1)->Unit(benchmark::kSecond);

void LaterStart(benchmark::State& state) {
    const engine::TemporaryFolder folder;
    StartTo(state, "hangar", folder.Path(), 0);
    for (auto _ : state)
        StartTo(state, "hangar", folder.Path(), 1.1);
}
BENCHMARK(LaterStart)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
