/*
 * Measures how long the model takes to apply a full-sized set of server options and a batch of
 * profile changes. Both benchmarks start from the tests' JSON and enlarge it before the timed
 * loop, so building the data isn't counted.
 */
#include <benchmark/benchmark.h>

#include "game/model/tests/shared/ModelWorld.h"

using namespace engine;

namespace {

/// The tests' options, grown to what a server sends for the whole game: 80 vehicles with ten steps for each module,
/// 200 camouflages, 200 decals and discounts for a third of them.
Value FullOptions() {
    const Value options = ParseJson(kOptions);
    const Value catalogue = options["TanksData"];
    const auto grow = [](Value list, int count, Value model) {
        // Ids start at 100 so that the discount offers below can refer to them.
        for (int id = 100; id < 100 + count; ++id) {
            Value record = model.Copy();
            record.Set("id", id);
            // Scatters the positions over 0 to 100, so that the records don't arrive sorted: id
            // 100 gets 60, 101 gets 0 and 102 gets 41. Positions repeat after 101 records.
            record.Set("position", id * 7919 % 101);
            list.Add(record);
        }
    };
    // Works on a copy, so the tests' first vehicle keeps its own upgrade steps.
    Value vehicle = catalogue["tanks"][0].Copy();
    for (const char* key :
         {"cannonUpgrades", "reloaderUpgrades", "armorUpgrades", "engineUpgrades", "tracksUpgrades"}) {
        Value steps = Value::List();
        for (int step = 0; step < 10; ++step)
            steps.Add(Value::Table({{"primaryGain", 0.5 * step}, {"secondaryGain", 0.1 * step}}));
        vehicle.Set(key, steps);
    }
    grow(catalogue["tanks"], 80, vehicle);
    grow(catalogue["patterns"], 200, catalogue["patterns"][0]);
    grow(catalogue["decals"], 200, catalogue["decals"][0]);
    Value offers = Value::List();
    // Yields 100, 103 and so on up to 298, which is 67 offers. The same list serves all three
    // kinds, so TankOffers also names ids above 179, which grow gave to no vehicle.
    for (int id = 100; id < 300; id += 3)
        offers.Add(Value::Table({{"id", id}, {"endTime", 4e9}, {"discount", 20}}));
    // Set needs a Value that isn't const; the temporary shares its table with options, so the
    // offers end up in what is returned.
    Value(options).Set(
        "DiscountOfferItems",
        Value::Table({{"TankOffers", offers}, {"PatternOffers", offers}, {"DecalOffers", offers}}));
    return options;
}

void ApplyOptions(benchmark::State& state) {
    ModelWorld model;
    const Value options = FullOptions();
    for (auto _ : state) {
        // Each round loads a fresh copy, made while the clock is stopped so that only LoadOptions
        // is timed.
        state.PauseTiming();
        const Value response = options.Copy();
        state.ResumeTiming();
        if (!model.LoadOptions(response)) state.SkipWithError("the options are refused");
    }
    // Shown beside the measured time; a slower run doesn't fail.
    state.counters["goal"] = 1.5;
}
BENCHMARK(ApplyOptions)->Unit(benchmark::kMillisecond);

void ApplyProfileChanges(benchmark::State& state) {
    ModelWorld model;
    model.LoadAll();
    const Value changes = ParseJson(kProfile)["data"];
    // Stops at the size of the table, so the keys already in the test profile count towards the
    // 100.
    for (int key = 0; changes.Size() < 100; ++key)
        Value(changes).Set("Feature" + std::to_string(key), key);
    for (auto _ : state)
        model.profile->ApplyProfileChanges(changes);
    state.counters["goal"] = 0.02;
}
BENCHMARK(ApplyProfileChanges)->Unit(benchmark::kMillisecond);

}  // namespace
