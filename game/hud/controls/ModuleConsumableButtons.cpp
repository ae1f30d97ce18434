/*
 * Links the HUD buttons to the consumables of the own vehicle, slot by slot, once that vehicle has
 * appeared. The wait is needed because InitButtons asks the vehicle for each consumable. If the
 * battle inventory is empty, the buttons and this module are destroyed instead.
 */
#include "game/hud/controls/ModuleConsumableButtons.h"

#include "engine/graphics/Sprite.h"
#include "game/battle/BattleController.h"
#include "game/consumables/BattleConsumable.h"
#include "game/consumables/BattleConsumableButton.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/consumables/inventory/IConsumableInventoryPanelController.h"
#include "game/ports/IConsumableInventoryPanelModel.h"
#include "game/vehicle/VehicleController.h"

ENGINE_MEMBERS(ModuleConsumableButtons, InterfaceModuleBase) {
    members.Required("consumablesAtlas", &ModuleConsumableButtons::consumablesAtlas);
    members.Field("buttons", &ModuleConsumableButtons::buttons);
    members.Service(&ModuleConsumableButtons::inventoryPanel);
    members.Service(&ModuleConsumableButtons::inventoryPanelController);
}

void ModuleConsumableButtons::OnCreate() {
    InterfaceModuleBase::OnCreate();
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &ModuleConsumableButtons::OnMainVehicleAppeared});
}

void ModuleConsumableButtons::OnMainVehicleAppeared(EventId, EventInfo*) {
    SetActive(true);
    if (!inventoryPanelController->GetBattleInventoryDic().IsEmpty()) {
        InitButtons();
        return;
    }
    for (const auto& button : buttons) {
        if (button) button->GetObject().Destroy();
    }
    Destroy();
}

// The server decides the number of slots, so there may be more or fewer than there are buttons.
void ModuleConsumableButtons::InitButtons() {
    const std::vector<int>& ids = inventoryPanel->ItemsIds();
    for (std::size_t slot = 0; slot < buttons.size(); ++slot) {
        if (!buttons[slot]) continue;  // removed before a reconnection
        // With 4 buttons and 2 ids, slots 2 and 3 get a null consumable; with more ids than
        // buttons, the surplus ids are ignored.
        BattleConsumable* const consumable =
            slot < ids.size() ? BattleController::MyVehicle()->GetConsumable(ids[slot]) : nullptr;
        // The pointer is tested again because the icon is read through it, and the vehicle may
        // have no consumable for an id. The button then gets null for both arguments.
        buttons[slot]->Init(consumable,
                            consumable ? consumablesAtlas->Find(consumable->info.Icon()) : nullptr);
    }
}
