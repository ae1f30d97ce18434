// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Loads the leaderboards.
class ScoresManager : public engine::Component {
    ENGINE_CLASS(ScoresManager)
};
