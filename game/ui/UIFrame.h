#pragma once

#include "engine/scene/Component.h"

/// The windows and panels of a scene; none so far.
class UIFrame : public engine::Component {
    ENGINE_CLASS(UIFrame)
public:
    void CloseCurrentWindow() {}
};

/// A window came up, or closed.
struct UIWindowOpenedSignal {};
struct UIWindowClosedSignal {};
