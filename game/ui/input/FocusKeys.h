#pragma once

#include "engine/scene/Component.h"

/// Keyboard navigation: arrows and Tab move the focus through the buttons and fields in its subtree, Return presses the
/// focused button.
class FocusKeys : public engine::Component {
    ENGINE_CLASS(FocusKeys)
protected:
    void OnFrame() override;
};
