#pragma once

#include "engine/scene/Component.h"
#include "game/economy/IVipManager.h"

/// Follows the end of the VIP time in the hangar.
class VIPManager : public engine::Component, public IVipManager {
    ENGINE_CLASS(VIPManager)
};
