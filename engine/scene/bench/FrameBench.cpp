/*
 * Measures what one frame costs, once with many objects of which a part moves, and once with many
 * routines asleep. Each benchmark builds its world outside the timed loop and then times single
 * steps of 0.01 s.
 */
#include <benchmark/benchmark.h>

#include "engine/scene/World.h"

namespace engine {

class Spinner : public Component {
    ENGINE_CLASS(Spinner)
    void OnFrame() override {
        x += World::Current().DeltaTime();
        GetObject().SetLocalPosition({x, 0, 0});
    }
    float x = 0;
};

class Sleeper : public Component {
    ENGINE_CLASS(Sleeper)
public:
    static Routine Sleep(float first, int& woken) {
        co_await Seconds(first);
        for (;;) {
            ++woken;
            co_await Seconds(1);
        }
    }
};

namespace {

// 100 groups of 100 objects, every fifth of which moves.
void FrameOver10000Objects(benchmark::State& state) {
    World world;
    for (int i = 0; i < 100; ++i) {
        SceneObject& group = SceneObject::Create("group");
        for (int j = 1; j < 100; ++j) {
            SceneObject& object = SceneObject::Create("object", &group);
            // j = 5, 10, ... 95 gives 19 and j = 99 the twentieth, so 20 objects in each 100 move,
            // counting the group itself.
            if (j % 5 == 0 || j == 99) object.Add<Spinner>();
        }
    }
    // Keeps the start hooks out of the measurement.
    world.Step(0.01);
    for (auto _ : state)
        world.Step(0.01);
    state.counters["goal"] = 0.04;
}
BENCHMARK(FrameOver10000Objects)->Unit(benchmark::kMillisecond);

// Each sleeps for a second; 100 wake in each frame.
void FrameWith10000WaitingRoutines(benchmark::State& state) {
    World world;
    auto& sleeper = SceneObject::Create("sleeper").Add<Sleeper>();
    int woken = 0;
    // The first waits run from 0.005 to 0.995 s, 100 routines to each value, half a frame away
    // from the frame limits.
    for (int i = 0; i < 10000; ++i)
        sleeper.StartRoutine(Sleeper::Sleep((i % 100 + 0.5f) / 100, woken));
    for (auto _ : state)
        world.Step(0.01);
    state.counters["woken in a frame"] = double(woken) / double(state.iterations());
    state.counters["goal"] = 0.03;
}
BENCHMARK(FrameWith10000WaitingRoutines)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine

ENGINE_MEMBERS(engine::Spinner, engine::Component) {}
ENGINE_MEMBERS(engine::Sleeper, engine::Component) {}
