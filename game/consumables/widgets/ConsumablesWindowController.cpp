/*
 * Each time the shop window hides, saves the slots and then clears the ready-for-battle state,
 * after the base class's own step.
 */
#include "game/consumables/widgets/ConsumablesWindowController.h"

#include "game/consumables/ConsumablesViewModel.h"

ENGINE_MEMBERS(ConsumablesWindowController, GenericWindowController) {
    members.Service(&ConsumablesWindowController::viewModel);
}

void ConsumablesWindowController::WhileHiding() {
    GenericWindowController::WhileHiding();
    viewModel->SaveInventory();
    viewModel->DisableReadyForBattle();
}
