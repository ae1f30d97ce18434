#include "game/hangar/menu/MainMenuWindowController.h"

#include "game/hangar/HangarController.h"

ENGINE_MEMBERS(MainMenuWindowController, GenericWindowController) {
    members.Operation("OnGoToBattleClick", &MainMenuWindowController::OnGoToBattleClick);
}

void MainMenuWindowController::OnGoToBattleClick() {
    if (!HangarController::Instance->SkipMapSelection()) HangarController::Instance->OpenMapSelectionWindow();
}
