#pragma once

#include "game/ui/binding/ViewModelBase.h"

class ITutorialsModel;

/// Lets screens hide what a new player has not been shown yet.
class TutorialsViewModel : public ViewModelBase {
    ENGINE_CLASS(TutorialsViewModel)
public:
    explicit TutorialsViewModel(ITutorialsModel& model);

    bool AllTutorialsCompleted() const { return allTutorialsCompleted; }
    bool BattleTutorialCompleted() const { return battleTutorialCompleted; }
    void UpdateElements();

private:
    void UpdateTutorialsCompletion();
    void UpdateBattleTutorialCompletion();

    ITutorialsModel* model;
    bool allTutorialsCompleted = false, battleTutorialCompleted = false;
};
