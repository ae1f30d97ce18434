// The interface's per-frame update. Internal to engine/interface.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Object.h"

namespace engine {

class Camera;
class Canvas;
class UIRect;

/// Exists while there is a canvas.
class InterfaceLoop : public Object {
public:
    /// Objects or their components were added, removed or reordered.
    static void MarkTree();
    /// This rectangle, or its size request, has changed.
    static void MarkLayout(UIRect& rect);

    static void Add(Canvas& canvas);
    static void Remove(Canvas& canvas);
    /// In the order in which they are drawn.
    static std::span<Canvas* const> Canvases();

    /// Lays out what was marked. The frame does it before the drawing.
    static void UpdateLayout();

    /// In pixels. 1280 x 720 without graphics, unless a test sets it.
    static Vector2 ScreenSize();
    static void SetScreenSize(Vector2 size);

private:
    friend class std::default_delete<InterfaceLoop>;
    InterfaceLoop();
    ~InterfaceLoop() override;
    void OnInput();
    void OnLayout();
    void OnDraw();
    void OnCameraRendered(Camera& camera);

    struct State;
    static State& GetState();
};

}  // namespace engine
