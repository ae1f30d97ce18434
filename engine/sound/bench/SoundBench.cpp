/*
 * Times one world step with 300 looping, fully spatial sources that share a single clip, while the
 * listener walks through their grid.
 */
#include <benchmark/benchmark.h>

#include "engine/scene/World.h"
#include "engine/sound/SoundDevice.h"
#include "engine/sound/SoundSource.h"

namespace engine {
namespace {

// A battle: 300 sources play around a listener who moves.
void SoundFrame(benchmark::State& state) {
    World world;
    SoundDevice device(SoundOutput::Memory);
    SceneObject& head = SceneObject::Create("head");
    head.Add<SoundListener>();
    const auto clip = std::make_shared<SoundClip>(Wave{22050, 1, std::vector<float>(22050, 0.1f)});
    for (int i = 0; i < 300; ++i) {
        SceneObject& object = SceneObject::Create("engine");
        // Rows of 20, 10 units apart: source 45 stands at x = 45 % 20 * 10 = 50 and z = 45 / 20 *
        // 10 = 20.
        object.SetPosition({static_cast<float>(i % 20) * 10, 0, static_cast<float>(i / 20) * 10});
        SoundSource& source = object.Add<SoundSource>();
        source.clip = clip;
        source.loop = true;
        source.spatialBlend = 1;
        source.Play();
    }
    state.counters["goal"] = 100;
    int frame = 0;
    for (auto _ : state) {
        // Jumps back to x = 0 at step 200.
        head.SetPosition({static_cast<float>(++frame % 200), 0, 50});
        world.Step(1.0 / 60);
    }
}
BENCHMARK(SoundFrame)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine
