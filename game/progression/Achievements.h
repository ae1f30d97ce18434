#pragma once

#include "engine/scene/Component.h"
#include "game/progression/IAchievements.h"

/// The achievements at the platform's game service.
class Achievements : public engine::Component, public IAchievements {
    ENGINE_CLASS(Achievements)
public:
    // No such service is connected.
    void ShowMyAchievements() override {}
    void ShowMyLeaderboard() override {}
};
