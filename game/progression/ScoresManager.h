#pragma once

#include "engine/scene/Component.h"

/// Loads the leaderboards.
class ScoresManager : public engine::Component {
    ENGINE_CLASS(ScoresManager)
};
