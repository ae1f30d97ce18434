// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Shows the mouse cursor in battle while it is needed.
class CursorManager : public engine::Component {
    ENGINE_CLASS(CursorManager)
};
