/*
 * Mirrors the model's two completion flags for screens. A change reported under a flag's name runs
 * the step that copies that flag, so the names here must match those the model passes to Set.
 */
#include "game/hangar/tutorials/TutorialsViewModel.h"

#include "game/ports/ITutorialsModel.h"

ENGINE_MEMBERS(TutorialsViewModel, ViewModelBase) {
    members.Source("model", &TutorialsViewModel::model);
    members.Step("UpdateTutorialsCompletion", &TutorialsViewModel::UpdateTutorialsCompletion)
        .OnChange({"AllTutorialsCompleted"});
    members.Step("UpdateBattleTutorialCompletion", &TutorialsViewModel::UpdateBattleTutorialCompletion)
        .OnChange({"BattleTutorialCompleted"});
    members.Property("AllTutorialsCompleted", &TutorialsViewModel::AllTutorialsCompleted);
    members.Property("BattleTutorialCompleted", &TutorialsViewModel::BattleTutorialCompleted);
}

TutorialsViewModel::TutorialsViewModel(ITutorialsModel& model) : model(&model) {
    // Copies both flags at once, since the steps wait for a change and would miss a flag that was
    // raised before this object existed.
    UpdateElements();
}

void TutorialsViewModel::UpdateElements() {
    UpdateTutorialsCompletion();
    UpdateBattleTutorialCompletion();
}

void TutorialsViewModel::UpdateTutorialsCompletion() {
    Set(allTutorialsCompleted, model->AllTutorialsCompleted(), "AllTutorialsCompleted");
}

void TutorialsViewModel::UpdateBattleTutorialCompletion() {
    Set(battleTutorialCompleted, model->BattleTutorialCompleted(), "BattleTutorialCompleted");
}
