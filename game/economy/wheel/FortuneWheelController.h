// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Turns the fortune wheel.
class FortuneWheelController : public engine::Component {
    ENGINE_CLASS(FortuneWheelController)
};
