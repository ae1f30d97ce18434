#pragma once

#include "engine/scene/Component.h"

/// Gives its object more room on touch devices: fingers need controls 80 units apart. A field that is 0 changes
/// nothing.
class TouchLayout : public engine::Component {
    ENGINE_CLASS(TouchLayout)
protected:
    void OnCreate() override;

private:
    engine::Vector2 position, size;  // as in UIRect::SetAnchoredPosition and SetSizeDelta
    float spacing = 0;               // of the row or column on the same object
};
