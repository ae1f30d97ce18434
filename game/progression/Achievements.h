// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"
#include "game/account/IAchievements.h"

class IMessageBox;

/// The achievements at the platform's game service. None is connected yet: who asks for its screens is told so.
class Achievements : public engine::Component, public IAchievements {
    ENGINE_CLASS(Achievements)
public:
    void ShowMyAchievements() override { TellDisabled(); }
    void ShowMyLeaderboard() override { TellDisabled(); }

private:
    void TellDisabled();

    IMessageBox* messageBox = nullptr;
};
