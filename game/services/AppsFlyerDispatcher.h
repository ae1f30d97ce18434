// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Tells the install-attribution service what happens in the game.
class AppsFlyerDispatcher : public engine::Component {
    ENGINE_CLASS(AppsFlyerDispatcher)
};
