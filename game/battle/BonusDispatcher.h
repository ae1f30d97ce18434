// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Lays out the pick-ups of a battle.
class BonusDispatcher : public engine::Component {
    ENGINE_CLASS(BonusDispatcher)
};
