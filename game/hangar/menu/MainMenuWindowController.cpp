/*
 * Passes the battle button's click to the hangar controller, opening the map window only if
 * SkipMapSelection returns false.
 */
#include "game/hangar/menu/MainMenuWindowController.h"

#include "game/hangar/HangarController.h"

ENGINE_MEMBERS(MainMenuWindowController, GenericWindowController) {
    members.Operation("OnGoToBattleClick", &MainMenuWindowController::OnGoToBattleClick);
    members.Service(&MainMenuWindowController::hangarController);
}

void MainMenuWindowController::OnGoToBattleClick() {
    if (!hangarController->SkipMapSelection()) hangarController->OpenMapSelectionWindow();
}
