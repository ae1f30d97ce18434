/*
 * Holds two completion flags that start as false. The one for all tutorials can only be raised,
 * while the battle flag follows the profile; TutorialsViewModel listens for the names passed to
 * Set.
 */
#pragma once

#include "game/ports/ITutorialsModel.h"
#include "game/ui/binding/ModelBase.h"

class IProfile;

class TutorialsModel : public ModelBase, public ITutorialsModel {
    ENGINE_CLASS(TutorialsModel)
public:
    explicit TutorialsModel(IProfile& profile) : profile(profile) {}

    bool AllTutorialsCompleted() const override { return allTutorialsCompleted; }
    bool BattleTutorialCompleted() const override { return battleTutorialCompleted; }
    void SetAllTutorialsCompleted() override { Set(allTutorialsCompleted, true, "AllTutorialsCompleted"); }
    void UpdateBattleTutorialCompletion();

private:
    IProfile& profile;
    bool allTutorialsCompleted = false, battleTutorialCompleted = false;
};
