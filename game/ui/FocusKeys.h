#pragma once

#include "engine/scene/Component.h"

/// Lets arrows and Tab go through the buttons below its object, and Return press the chosen one.
class FocusKeys : public engine::Component {
    ENGINE_CLASS(FocusKeys)
protected:
    void OnFrame() override;
};
