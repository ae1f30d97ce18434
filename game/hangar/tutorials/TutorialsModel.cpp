/*
 * Copies the battle tutorial's completion from the profile on AfterHangarInit; until then the
 * model reports it as not completed.
 */
#include "game/hangar/tutorials/TutorialsModel.h"

#include "game/model/IProfile.h"

ENGINE_MEMBERS(TutorialsModel, ModelBase) {
    members.Step("UpdateBattleTutorialCompletion", &TutorialsModel::UpdateBattleTutorialCompletion)
        .OnEvent({EventId::AfterHangarInit});
}

void TutorialsModel::UpdateBattleTutorialCompletion() {
    Set(battleTutorialCompleted, profile.IsBattleTutorialCompleted(), "BattleTutorialCompleted");
}
