// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"
#include "game/social/platoons/Platoon.h"

/// Keeps the player's platoons.
class PlatoonsController : public engine::Component {
    ENGINE_CLASS(PlatoonsController)
public:
    std::vector<std::shared_ptr<Platoon>> MyPlatoons() const { return {}; }
    std::vector<std::shared_ptr<Platoon>> Platoons() const { return {}; }
    std::vector<int> MyPlatoonIds() const { return {}; }
    static std::string SerializePlatoonIds(const std::vector<int>&) { return {}; }
};
