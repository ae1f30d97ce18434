// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/tutorial/ITutorialsModel.h"
#include "game/ui/binding/ModelBase.h"

class IProfile;

/// Learns it from the profile when the hangar opens.
class TutorialsModel : public ModelBase, public ITutorialsModel {
    ENGINE_CLASS(TutorialsModel)
public:
    explicit TutorialsModel(IProfile& profile) : profile(profile) {}
    bool BattleTutorialCompleted() const override { return battleTutorialCompleted; }
    bool AllTutorialsCompleted() const override { return battleTutorialCompleted; }
    void UpdateBattleTutorialCompletion();

private:
    IProfile& profile;
    bool battleTutorialCompleted = false;
};
