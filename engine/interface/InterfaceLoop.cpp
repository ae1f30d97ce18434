/*
 * Keeps the sorted list of canvases and drives their pointer input, layout and drawing in each
 * frame. The loop object holds the callbacks, while the list and the layout marks live in a state
 * shared by the static functions. MarkLayout queues the outermost affected rectangle, and
 * UpdateLayout works through that queue before the canvases are drawn.
 */
#include "engine/interface/InterfaceLoop.h"

#include <algorithm>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/CanvasDrawing.h"
#include "engine/interface/Label.h"
#include "engine/interface/Layout.h"
#include "engine/interface/LayoutPass.h"
#include "engine/interface/Pointer.h"
#include "engine/scene/World.h"

namespace engine {

struct InterfaceLoop::State {
    std::unique_ptr<InterfaceLoop> loop;
    std::vector<Canvas*> canvases;
    std::vector<Handle<UIRect>> marked;
    Vector2 screen = {1280, 720};
    std::uint32_t language = 0;  // for which the texts were laid out, see TextLanguageVersion
};

InterfaceLoop::State& InterfaceLoop::GetState() {
    // Allocated once and not destroyed at exit, so canvases that go away during static destruction
    // can still call Remove.
    static State& state = *new State;
    return state;
}

InterfaceLoop::InterfaceLoop() {
    World& world = World::Current();
    world.Add(FrameStage::Input, {this, &InterfaceLoop::OnInput});
    world.Add(FrameStage::Layout, {this, &InterfaceLoop::OnLayout});
    Graphics::DrawingOverlay.Add(this, &InterfaceLoop::OnDraw);
    Camera::AfterRender.Add(this, &InterfaceLoop::OnCameraRendered);
}

InterfaceLoop::~InterfaceLoop() {
    World& world = World::Current();
    world.Remove(FrameStage::Input, {this, &InterfaceLoop::OnInput});
    world.Remove(FrameStage::Layout, {this, &InterfaceLoop::OnLayout});
    Graphics::DrawingOverlay.Remove(this, &InterfaceLoop::OnDraw);
    Camera::AfterRender.Remove(this, &InterfaceLoop::OnCameraRendered);
}

void InterfaceLoop::Add(Canvas& canvas) {
    State& state = GetState();
    if (!state.loop) state.loop.reset(new InterfaceLoop);
    // Upper bound puts a canvas behind those of equal order, so ties draw in the order of adding.
    // Nothing here sorts again later.
    const auto position = std::ranges::upper_bound(state.canvases, canvas.Order(), {}, &Canvas::Order);
    state.canvases.insert(position, &canvas);
}

void InterfaceLoop::Remove(Canvas& canvas) {
    State& state = GetState();
    std::erase(state.canvases, &canvas);
    if (state.canvases.empty()) state.loop.reset();
}

std::span<Canvas* const> InterfaceLoop::Canvases() {
    return GetState().canvases;
}

void InterfaceLoop::MarkTree() {
    for (Canvas* canvas : GetState().canvases)
        canvas->Drawing().MarkTree();
}

void InterfaceLoop::MarkLayout(UIRect& rect) {
    // The pass resizes rectangles itself; marking those would queue the work that is just being
    // done.
    if (LayoutPass::IsRunning()) return;
    // The outermost rectangle whose layout depends on this one.
    UIRect* root = rect.layoutGroup || rect.fitter ? &rect : nullptr;
    // The chain ends at the first ancestor with neither a group nor a fitter. For a text in a row
    // in a fitted column, the column is marked; a text in a plain rectangle marks nothing.
    for (UIRect* above = rect.Parent(); above && (above->layoutGroup || above->fitter);
         above = above->Parent())
        root = above;
    if (!root || root->layoutMarked) return;
    root->layoutMarked = true;
    GetState().marked.emplace_back(root);
}

void InterfaceLoop::UpdateLayout() {
    std::vector<Handle<UIRect>>& marked = GetState().marked;
    // Handlers of what was laid out may mark more.
    for (std::size_t i = 0; i < marked.size(); ++i) {
        // A copy, because marking during the run can reallocate the vector. The flag is cleared
        // before the run so that a handler can queue the same rectangle again for this loop.
        const Handle<UIRect> rect = marked[i];
        if (!rect) continue;
        rect->layoutMarked = false;
        if (rect->IsRunning()) rect->Guard("the layout", [&] { LayoutPass::Run(*rect); });
    }
    marked.clear();
}

Vector2 InterfaceLoop::ScreenSize() {
    return Graphics::Exists() ? Graphics::Current().Size() : GetState().screen;
}
void InterfaceLoop::SetScreenSize(Vector2 size) {
    GetState().screen = size;
}

void InterfaceLoop::OnInput() {
    Pointer::Update();
}

void InterfaceLoop::OnLayout() {
    const std::vector<Canvas*>& canvases = GetState().canvases;
    // exchange stores the new version and returns the old one, so the texts are marked once per
    // change. This and FitScreen precede UpdateLayout so that what they mark is laid out in the
    // same frame.
    if (std::exchange(GetState().language, TextLanguageVersion()) != TextLanguageVersion()) {
        for (const Canvas* canvas : canvases) {
            for (TextGraphic* text : canvas->GetObject().GetAllInChildren<TextGraphic>())
                text->MarkText();
        }
    }
    for (std::size_t i = 0; i < canvases.size(); ++i)  // a handler may add one
        canvases[i]->FitScreen();
    UpdateLayout();
}

void InterfaceLoop::OnDraw() {
    for (Canvas* canvas : GetState().canvases) {
        // Canvases with a camera are left to OnCameraRendered.
        if (!canvas->GetCamera()) canvas->Drawing().Draw();
    }
}

void InterfaceLoop::OnCameraRendered(Camera& camera) {
    for (Canvas* canvas : GetState().canvases) {
        if (canvas->GetCamera() == &camera) canvas->Drawing().Draw();
    }
}

}  // namespace engine
