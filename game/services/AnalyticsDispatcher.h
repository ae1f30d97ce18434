// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Tells the analytics services what happens in the game.
class AnalyticsDispatcher : public engine::Component {
    ENGINE_CLASS(AnalyticsDispatcher)
};
