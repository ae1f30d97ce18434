/*
 * Measures layout and drawing of a busy interface in three situations: some texts change, nothing
 * changes, or a whole panel comes and goes. Each benchmark builds its own BattleScreen before its
 * loop, so only the work of a frame is timed. The goals are stored as counters beside the results;
 * no code here compares them.
 */
#include <benchmark/benchmark.h>

#include "engine/graphics/Texture.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/CanvasDrawing.h"
#include "engine/interface/InterfaceLoop.h"
#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

// What a battle shows: 20 panels of 15 elements each, frames, icons and outlined texts; 10 of the texts are
// counters.
struct BattleScreen {
    // Members are initialised in this order: the world comes before the objects, and the root
    // before the components added to it.
    World world;
    SceneObject& root = SceneObject::Create("Interface");
    UIRect& canvas = root.Add<UIRect>();
    Canvas& screen = root.Add<Canvas>();
    std::vector<Label*> counters;
    int elements = 0;

    BattleScreen() {
        auto atlas = std::make_shared<Texture>(TextureOptions{.width = 512, .height = 512});
        auto frame =
            std::make_shared<Sprite>(atlas, Rect{0, 0, 64, 64}, Vector2{0.5f, 0.5f}, Vector4{16, 16, 16, 16});
        auto icon = std::make_shared<Sprite>(atlas, Rect{64, 0, 64, 64});
        for (int i = 0; i < 20; ++i) {
            // Five panels to a row: panel 7 stands in column 2 of row 1, at 500, 170.
            UIRect& panel = Add("Panel", canvas, {float(i % 5) * 250, float(i / 5) * 170}, {240, 160});
            UIImage& back = panel.GetObject().Add<UIImage>();
            back.SetSprite(frame);
            back.SetKind(ImageKind::Sliced);
            for (int row = 0; row < 7; ++row) {
                const float y = float(row) * 22;
                Add("Icon", panel, {8, y}, {20, 20}).GetObject().Add<UIImage>().SetSprite(icon);
                Label& label = Add("Text", panel, {32, y}, {200, 20}).GetObject().Add<Label>();
                label.SetFontSize(16);
                label.SetOutline(0.08f, Color::Black());
                label.SetText("Commander " + std::to_string(i * 7 + row));
                // The first text of each of the first ten panels becomes a counter, so the changes
                // are spread over many panels.
                if (row == 0 && i < 10) counters.push_back(&label);
            }
        }
        // Does the first layout and the first full drawing here, which keeps them out of the
        // measured loops.
        world.Step(0.02);
        screen.Drawing().Update();
    }
    UIRect& Add(std::string_view name, UIRect& parent, Vector2 at, Vector2 size) {
        ++elements;
        UIRect& rect = UIRect::Create(name, parent);
        // Anchors and pivot at the lower left make `at` the distance between the lower left
        // corners of parent and child.
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetPivot({0, 0});
        rect.SetSize(size);
        rect.SetAnchoredPosition(at);
        return rect;
    }
    void Update() {
        // Layout goes first, so that the drawing sees the final rectangles.
        InterfaceLoop::UpdateLayout();
        screen.Drawing().Update();
    }
};

void BattleInterfaceWith10ChangingLabels(benchmark::State& state) {
    BattleScreen battle;
    int frame = 12000;
    for (auto _ : state) {
        ++frame;
        for (std::size_t i = 0; i < battle.counters.size(); ++i)
            battle.counters[i]->SetText(std::to_string(frame * int(i + 1)));
        battle.Update();
    }
    // 20 panels with 7 icons and 7 texts each make 300.
    state.counters["elements"] = battle.elements;
    state.counters["goal"] = 0.05;
}
BENCHMARK(BattleInterfaceWith10ChangingLabels)->Unit(benchmark::kMillisecond);

void UnchangedBattleInterface(benchmark::State& state) {
    BattleScreen battle;
    for (auto _ : state)
        battle.Update();
    state.counters["goal"] = 0.002;
}
BENCHMARK(UnchangedBattleInterface)->Unit(benchmark::kMillisecond);

// A panel opens or closes: everything is put together again.
void BattleInterfaceWithOnePanelMoreOrLess(benchmark::State& state) {
    BattleScreen battle;
    bool on = true;
    // The root's children are the panels in order of creation, so this is the fourth, which also
    // holds a counter.
    SceneObject& panel = *battle.root.Children()[3];
    for (auto _ : state) {
        // The first pass hides the panel and the next shows it, so the result is an average of
        // both directions.
        panel.SetActive(on = !on);
        battle.Update();
    }
    state.counters["goal"] = 0.15;
}
BENCHMARK(BattleInterfaceWithOnePanelMoreOrLess)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
