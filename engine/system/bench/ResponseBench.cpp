/*
 * Measures the cost of handling one large server answer: a SHA-512 digest over key, question and
 * answer, then a full JSON parse. Building the answer stays outside the timed loop, while joining
 * the three strings for the digest counts as part of it.
 */
#include <benchmark/benchmark.h>

#include "engine/base/Json.h"
#include "engine/system/Hash.h"

namespace {

/// An answer of 1 MB, as the start's would be with a large catalogue.
std::string LargeResponse() {
    engine::Value tanks = engine::Value::List();
    // An entry takes about 155 bytes as JSON, so 6500 of them make roughly 1 MB.
    for (int id = 0; id < 6500; ++id)
        tanks.Add(engine::Value::Table(
            {{"id", id},
             {"tankName", "Terrier of the north"},
             {"position", id * 7 % 100},
             {"price", engine::Value::Table({{"currency", "Silver"}, {"value", id * 100}})},
             {"baseArmor", 400.5},
             {"baseSpeed", 104.25},
             {"hidden", false}}));
    return engine::WriteJson(engine::Value::Table({{"status", 1}, {"tanks", tanks}}));
}

void SignAndParseAnswer(benchmark::State& state) {
    const std::string answer = LargeResponse(), question(128, 'a');
    for (auto _ : state) {
        benchmark::DoNotOptimize(engine::Sha512("key" + question + answer));
        benchmark::DoNotOptimize(engine::ParseJson(answer));
    }
    state.counters["goal"] = 10;
}
BENCHMARK(SignAndParseAnswer)->Unit(benchmark::kMillisecond);

}  // namespace
