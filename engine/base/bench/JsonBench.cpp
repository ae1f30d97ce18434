/*
 * Measures how long it takes to parse and to write about 1 MB of JSON, with the input prepared
 * outside the timed loops.
 */
#include <benchmark/benchmark.h>

#include "engine/base/Json.h"

namespace {

// 1 MB of game options as a server sends them.
std::string Options() {
    std::string text = "{\"tanks\":[";
    // Stops after the first entry that reaches the limit, so the text is slightly longer than
    // 1,000,000 bytes.
    for (int id = 1; text.size() < 1'000'000; ++id) {
        text +=
            R"({"id":)" + std::to_string(id) + R"(,"tankName":"Vehicle_)" + std::to_string(id * 7919) +
            R"(","position":3,"availabilityLevel":12,"hidden":false,"vip":true,)"
            R"("price":{"currency":"Gold","value":"250"},"baseArmor":1200,"baseSpeed":81.5,"baseROF":7.25,)"
            R"("cannonUpgrades":[{"primaryGain":0.05,"secondaryGain":0.015},{"primaryGain":0.1,"secondaryGain":0.03}]},)";
    }
    // Overwrites the comma after the last entry, which JSON does not allow.
    text.back() = ']';
    return text + "}";
}

void ParseOneMegabyte(benchmark::State& state) {
    const std::string text = Options();
    for (auto _ : state)
        benchmark::DoNotOptimize(engine::ParseJson(text));
    // Only reported beside the timing; nothing here compares the two.
    state.counters["goal"] = 8;
}
BENCHMARK(ParseOneMegabyte)->Unit(benchmark::kMillisecond);

void WriteOneMegabyte(benchmark::State& state) {
    // Parsed once before the loop, so that only writing is timed.
    const engine::Value value = engine::ParseJson(Options());
    for (auto _ : state)
        benchmark::DoNotOptimize(engine::WriteJson(value));
}
BENCHMARK(WriteOneMegabyte)->Unit(benchmark::kMillisecond);

}  // namespace
