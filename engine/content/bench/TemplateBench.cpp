/*
 * Measures how long it takes to copy and place a template of fifty objects, and to load that
 * template. Both benchmarks build the same small content first and stop the clock while they clean
 * up, so that each round starts from a similar state.
 */
#include <benchmark/benchmark.h>

#include "engine/content/tests/Parts.cpp"  // the classes that the content names
#include "engine/content/tests/SmallContent.h"

namespace {

using namespace engine;

// A window with 16 rows of three objects: 50 objects with 82 components, many of which know each other.
struct Window {
    // The order of the members matters: the files must exist and the world and content must be
    // made before the last member loads the template.
    SmallContent files{{"resources/Row.template.json", R"({
                            "components": {"Wheel": {"partner": "Icon"}, "Gun": {"name": "A row of the list", "barrel": "Icon",
                                "magazines": [{"shells": 3, "place": "Text"}], "onHit": [{"target": "Text", "call": "SetActive", "argument": true}]}},
                            "children": [{"name": "Icon", "components": {"Wheel": {}, "Gun": {"enabled": false}}},
                                         {"name": "Text", "components": {"Wheel": {"partner": "../Icon", "radius": 3}}}]})"},
                       {"resources/Window.template.json", Rows()}};
    World world;
    Content content;
    std::shared_ptr<Template> window = content.Resource<Template>("Window");

    // The title comes first, so each row can begin with a comma. Objects: 1 + 1 + 16 * 3 = 50.
    // Components: 2 + 16 * (2 + 2 + 1) = 82.
    static std::string Rows() {
        std::string rows;
        for (int i = 0; i < 16; ++i)
            rows += R"(, {"template": "Row", "name": "Row)" + std::to_string(i) + "\"}";
        return R"({"components": {"Wheel": {}, "Gun": {}}, "children": [{"name": "Title"})" + rows + "]}";
    }
};

void MakeATemplateOfFiftyObjects(benchmark::State& state) {
    Window window;
    for (auto _ : state) {
        SceneObject& copy = window.window->Copy().Place();
        state.PauseTiming();
        copy.DestroyNow();
        window.world.Step(0.01);
        Gun::log.clear();
        state.ResumeTiming();
    }
    state.counters["goal"] = 0.03;
}
BENCHMARK(MakeATemplateOfFiftyObjects)->Unit(benchmark::kMillisecond);

void LoadATemplateOfFiftyObjects(benchmark::State& state) {
    Window window;
    // This reference would keep the template alive, and ReleaseUnused could not let go of it
    // between the rounds.
    window.window = nullptr;
    for (auto _ : state) {
        benchmark::DoNotOptimize(window.content.Resource<Template>("Window"));
        state.PauseTiming();
        WaitFor(window.content.ReleaseUnused());
        state.ResumeTiming();
    }
}
BENCHMARK(LoadATemplateOfFiftyObjects)->Unit(benchmark::kMillisecond);

}  // namespace
