#pragma once

#include "engine/scene/Component.h"

/// Lets arrows and Tab go through the buttons and fields below its object, and Return press the chosen button.
class FocusKeys : public engine::Component {
    ENGINE_CLASS(FocusKeys)
protected:
    void OnFrame() override;
};
