// One layout pass over a rectangle's subtree. Internal to engine/interface.
#pragma once

#include "engine/interface/Graphic.h"

namespace engine {

/// Axis 0 is horizontal, 1 vertical.
inline float OnAxis(Vector2 v, int axis) {
    return axis == 0 ? v.x : v.y;
}

class LayoutPass {
public:
    /// First all widths from the outside in, then all heights.
    static void Run(UIRect& root);
    static bool IsRunning();

    /// The rectangle's size request: from its LayoutElement first, then from its group or graphic.
    static LayoutSize MeasureLayout(UIRect& rect, int axis);
    /// The size that it has anyway, after its own fitter.
    static float OwnSize(UIRect& rect, int axis);

private:
    static void Arrange(UIRect& rect, int axis);
};

}  // namespace engine
