// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// The signs above the vehicles in battle.
class TankIndicators : public engine::Component {
    ENGINE_CLASS(TankIndicators)
};
