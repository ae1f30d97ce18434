/*
 * Measures how long an inner scene container takes to create a template of 50 objects whose
 * components have service members. The profile and game data are bound in the outer project
 * container, so resolving them from the scene crosses a scope. The member tables at the end tell
 * the container which members to fill.
 */
#include <benchmark/benchmark.h>

#include "engine/content/Template.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"

namespace engine::create_bench {

struct IProfile {
    virtual ~IProfile() = default;
};
struct Profile : IProfile {};
struct GameData {};
struct ILogger {
    virtual ~ILogger() = default;
};

class Row : public Component {
    ENGINE_CLASS(Row)
public:
    IProfile* profile = nullptr;
    GameData* gameData = nullptr;
    ILogger* logger = nullptr;
    Container* container = nullptr;
    // At 41 characters the text exceeds the small-string buffers of the usual standard libraries,
    // so copying it needs an allocation.
    std::string title = "a title that is longer than a small text";
    Vector3 offset;
    std::int32_t number = 3;
};
class Icon : public Component {
    ENGINE_CLASS(Icon)
public:
    IProfile* profile = nullptr;
    Color color;
};

/// A screen of 50 objects with two components each, in a scene inside the project.
void MakeTemplateOf50Objects(benchmark::State& state) {
    Container project;
    World world;
    project.Bind<IProfile>().To<Profile>();
    project.Bind<GameData>();
    Container scene(&project);

    auto top = SceneObject::CreateDetached("Screen");
    // The top counts as the first object, so rows 1 to 49 bring the total to 50. The top itself
    // carries no components.
    for (int i = 1; i < 50; ++i) {
        SceneObject& row = top->AddChild(SceneObject::CreateDetached("Row " + std::to_string(i)));
        row.Add<Row>();
        row.Add<Icon>();
    }
    const Template screen{NewTree(std::move(top))};
    for (auto _ : state) {
        SceneObject& made = scene.Create(screen);
        // Destruction runs with the clock stopped, so that Create alone is timed and objects don't
        // pile up between iterations.
        state.PauseTiming();
        made.DestroyNow();
        world.Step(0.01);
        state.ResumeTiming();
    }
    state.counters["goal"] = 0.03;
}
BENCHMARK(MakeTemplateOf50Objects)->Unit(benchmark::kMillisecond);

}  // namespace engine::create_bench

ENGINE_MEMBERS(engine::create_bench::Row, engine::Component) {
    using T = engine::create_bench::Row;
    members.Field("title", &T::title);
    members.Field("offset", &T::offset);
    members.Field("number", &T::number);
    members.Service(&T::profile);
    members.Service(&T::gameData);
    // Nothing binds ILogger here, so this member has to be optional.
    members.OptionalService(&T::logger);
    members.Service(&T::container);
}
ENGINE_MEMBERS(engine::create_bench::Icon, engine::Component) {
    members.Field("color", &engine::create_bench::Icon::color);
    members.Service(&engine::create_bench::Icon::profile);
}
