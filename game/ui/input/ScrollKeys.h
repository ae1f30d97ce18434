#pragma once

#include "engine/scene/Component.h"

/// Scrolls the scroll view on the same object with the arrow and page keys.
class ScrollKeys : public engine::Component {
    ENGINE_CLASS(ScrollKeys)
protected:
    void OnFrame() override;
};
