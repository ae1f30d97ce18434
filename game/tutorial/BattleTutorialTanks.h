// The battle tutorial for tanks, in its two forms.
#pragma once

#include "game/tutorial/BattleTutorial.h"

/// Adds the turret lesson, and lists the lessons for touch screens.
class BattleTutorialTanks : public BattleTutorial {
    ENGINE_CLASS(BattleTutorialTanks)
public:
    /// Only the angle from where the turret began counts, not the way that it has turned.
    engine::Routine CheckIfTurretLessonIsDone();

protected:
    void OnCreate() override;
    std::vector<engine::Routine> GetLessonsRoutines() override;

private:
    engine::Routine RotateTurretLesson();

    float goalAngleTurretLesson = 35;  // degrees
    engine::Handle<engine::SceneObject> swipeLessonTip;
};

/// Shows key hints where the touch lessons reveal controls.
class BattleTutorialTanksPC : public BattleTutorialPCPart {
    ENGINE_CLASS(BattleTutorialTanksPC)
public:
    std::vector<engine::Routine> GetLessonsRoutines() override;

private:
    engine::Routine MoveLesson();
    engine::Routine RotateTurretLesson();
    engine::Routine FireLesson();

    engine::Handle<BattleTutorialTanks> battleTutorial;
    engine::Handle<engine::SceneObject> moveButtons, rotateButtons, fireButton;
};
