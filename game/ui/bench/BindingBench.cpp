/*
 * Measures what data bindings cost in a table of 200 rows: changing some values, running a frame
 * in which nothing changes, and building the whole list. The table comes from a template written
 * as JSON below, whose property names must match those registered by ScoreRow and ScoreTable. Each
 * benchmark makes its own Bench, which fills the view models first and then binds a new scene
 * object to them through Show.
 */
#include <benchmark/benchmark.h>

#include "engine/content/tests/SmallContent.h"
#include "engine/services/Container.h"
#include "game/ui/binding/components/TemplateBindings.h"

using namespace engine;

class ScoreRow : public ViewModelBase {
    ENGINE_CLASS(ScoreRow)
public:
    int Score() const { return score; }
    // The one property that changes during a run; the others return constants.
    void SetScore(int value) { Set(score, value, "Score"); }
    std::string Name() const { return "Commander"; }
    int Place() const { return 7; }
    bool IsOnline() const { return true; }
    Color Tint() const { return {1, 0.8f, 0.2f, 1}; }

private:
    int score = 0;
};
ENGINE_MEMBERS(ScoreRow, ViewModelBase) {
    members.Property("Score", &ScoreRow::Score);
    members.Property("Name", &ScoreRow::Name);
    members.Property("Place", &ScoreRow::Place);
    members.Property("IsOnline", &ScoreRow::IsOnline);
    members.Property("Tint", &ScoreRow::Tint);
}

class ScoreTable : public ViewModelBase {
    ENGINE_CLASS(ScoreTable)
public:
    const ViewModelList& Rows() const { return rows; }
    // Public, so that Bench can fill it directly before anything is bound to it.
    ViewModelList rows;
};
ENGINE_MEMBERS(ScoreTable, ViewModelBase) {
    members.Property("Rows", &ScoreTable::Rows);
}

namespace {

constexpr int kRows = 200;  // of five bindings each

// The child named Row is the pattern for one entry of the collection. Its five one-way bindings
// are Tint on the row itself, and Place, Name, Score and IsOnline on its children. The two numbers
// go through the IntToString adapter, because a label takes text.
constexpr const char* kTable = R"({
    "components": {"UIRect": {}, "VerticalLayout": {}, "BindingTemplate": {"viewModelTypeName": "ScoreTable"},
                   "CollectionBinding": {"viewModelPropertyName": "ScoreTable.Rows"}},
    "children": [{"name": "Row",
        "components": {"UIRect": {}, "UIImage": {}, "BindingTemplate": {"viewModelTypeName": "ScoreRow"},
            "OneWayPropertyBinding": {"viewModelPropertyName": "ScoreRow.Tint", "viewPropertyName": "UIImage.Color"}},
        "children": [
            {"name": "Place", "components": {"UIRect": {}, "Label": {}, "OneWayPropertyBinding": {
                "viewModelPropertyName": "ScoreRow.Place", "viewPropertyName": "Label.Text", "viewAdapterId": "IntToString"}}},
            {"name": "Name", "components": {"UIRect": {}, "Label": {}, "OneWayPropertyBinding": {
                "viewModelPropertyName": "ScoreRow.Name", "viewPropertyName": "Label.Text"}}},
            {"name": "Score", "components": {"UIRect": {}, "Label": {}, "OneWayPropertyBinding": {
                "viewModelPropertyName": "ScoreRow.Score", "viewPropertyName": "Label.Text", "viewAdapterId": "IntToString"}}},
            {"name": "Online", "components": {"UIRect": {}, "UIImage": {}, "OneWayPropertyBinding": {
                "viewModelPropertyName": "ScoreRow.IsOnline", "viewPropertyName": "UIImage.Enabled"}}}]}]})";

struct Bench {
    Bench() {
        for (int i = 0; i < kRows; ++i)
            table.rows.push_back(std::make_shared<ScoreRow>());
    }
    // Each call creates another object bound to the same table, so a caller that repeats it must
    // destroy the last one.
    SceneObject& Show() {
        SceneObject& object = container.Create(*pattern);
        BindingTemplate::Of(object)->InitChildBindings(table);
        return object;
    }

    // Members are constructed in the order of their declaration, so this order matters: the files
    // come before the content, and the content before the pattern that is loaded from it.
    SmallContent files{{"resources/Table.template.json", kTable}};
    Container container;
    World world;
    Content content;
    std::shared_ptr<Template> pattern = content.Resource<Template>("Table");
    ScoreTable table;
};

void ChangeFiftyOfThousandBindings(benchmark::State& state) {
    Bench bench;
    bench.Show();
    int score = 0;
    for (auto _ : state) {
        // Every fourth of 200 rows makes 50 changes. The score keeps growing, the first pass
        // setting 1 to 50 and the second 51 to 100, so no row is given the value it already has.
        for (std::size_t row = 0; row < kRows; row += 4)
            static_cast<ScoreRow&>(*bench.table.rows[row]).SetScore(++score);
    }
    // A counter is printed beside the measured time; the benchmark does not fail when the time is
    // above it.
    state.counters["goal"] = 6;
}
BENCHMARK(ChangeFiftyOfThousandBindings)->Unit(benchmark::kMicrosecond);

/// A whole frame: bindings have no per-frame work.
void FrameWithThousandIdleBindings(benchmark::State& state) {
    Bench bench;
    bench.Show();
    // One step outside the loop takes the work of the first frame after creation out of the
    // measurement.
    bench.world.Step(0.01);
    for (auto _ : state)
        bench.world.Step(0.01);
    state.counters["goal"] = 0.2;
}
BENCHMARK(FrameWithThousandIdleBindings)->Unit(benchmark::kMicrosecond);

/// With an empty pool: every row is copied, injected and connected.
void FillBoundListOf200Rows(benchmark::State& state) {
    Bench bench;
    for (auto _ : state) {
        SceneObject& object = bench.Show();
        // Only creating and binding are timed, not the removal.
        state.PauseTiming();
        // Destroyed at once, since no frame runs in this loop and the tables would otherwise pile
        // up from one iteration to the next.
        object.DestroyNow();
        state.ResumeTiming();
    }
    state.counters["goal"] = 6;
}
BENCHMARK(FillBoundListOf200Rows)->Unit(benchmark::kMillisecond);

}  // namespace
