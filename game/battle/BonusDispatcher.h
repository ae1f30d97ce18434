#pragma once

#include "engine/scene/Component.h"

/// Lays out the pick-ups of a battle.
class BonusDispatcher : public engine::Component {
    ENGINE_CLASS(BonusDispatcher)
};
