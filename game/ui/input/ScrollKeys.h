#pragma once

#include "engine/scene/Component.h"

/// Lets arrows and page keys move the scroll view beside it.
class ScrollKeys : public engine::Component {
    ENGINE_CLASS(ScrollKeys)
protected:
    void OnFrame() override;
};
