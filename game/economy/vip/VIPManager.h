// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"
#include "game/ports/IVipManager.h"

/// Follows the end of the VIP time in the hangar.
class VIPManager : public engine::Component, public IVipManager {
    ENGINE_CLASS(VIPManager)
};
