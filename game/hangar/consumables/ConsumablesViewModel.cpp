/*
 * Builds one card for each consumable that isn't hidden and passes the page's commands on to the
 * consumables controller. The cards are made anew when the model's InfoModels change and after the
 * hangar has started. Readiness for battle takes a separate path: the controller's MapParamsLoaded
 * event turns it on, and DisableReadyForBattle turns it off.
 */
#include "game/hangar/consumables/ConsumablesViewModel.h"

#include "game/consumables/ConsumablesModel.h"
#include "game/hangar/consumables/ConsumableInfoViewModel.h"
#include "game/hangar/consumables/IConsumablesController.h"

ENGINE_MEMBERS(ConsumablesViewModel, ViewModelBase) {
    members.Source("consumablesModel", &ConsumablesViewModel::consumablesModel);
    members.Step("UpdateConsumableInfoViewModels", &ConsumablesViewModel::UpdateConsumableInfoViewModels)
        .OnChange({"InfoModels"})
        .OnEvent({EventId::AfterHangarInit});
    members.Property("InfoViewModels", &ConsumablesViewModel::InfoViewModels);
    members.Property("IsReadyForBattle", &ConsumablesViewModel::IsReadyForBattle);
    members.Operation("GoToBattle", &ConsumablesViewModel::GoToBattle);
    members.Operation("SaveInventory", &ConsumablesViewModel::SaveInventory);
    members.Operation("DisableReadyForBattle", &ConsumablesViewModel::DisableReadyForBattle);
}

ConsumablesViewModel::ConsumablesViewModel(ConsumablesModel& consumablesModel,
                                           IConsumablesController& consumablesController,
                                           ConsumableInventoryPanelModel& inventoryPanelModel,
                                           ConsumableInventoryModel& inventoryModel)
    : consumablesModel(&consumablesModel),
      consumablesController(consumablesController),
      inventoryPanelModel(inventoryPanelModel),
      inventoryModel(inventoryModel) {
    consumablesController.MapParamsLoaded.Add(this, &ConsumablesViewModel::EnableReadyForBattle);
}

void ConsumablesViewModel::Disposing() {
    // Undoes the Add of the constructor; otherwise the controller's event would go on calling a
    // view model that is gone.
    consumablesController.MapParamsLoaded.Remove(this, &ConsumablesViewModel::EnableReadyForBattle);
}

void ConsumablesViewModel::UpdateConsumableInfoViewModels() {
    // The new list is built aside, so the old cards stay in place until Set swaps them and names
    // the property.
    ViewModelList cards;
    for (const auto& [id, consumable] : consumablesModel->InfoModels()) {
        if (consumable->IsHidden()) continue;
        cards.push_back(std::make_shared<ConsumableInfoViewModel>(consumable, inventoryPanelModel,
                                                                  inventoryModel, consumablesController));
        // Cards are initialized before Set publishes the list, so the bindings get finished ones.
        cards.back()->Initialize();
    }
    Set(infoViewModels, std::move(cards), "InfoViewModels");
}

void ConsumablesViewModel::GoToBattle() {
    consumablesController.EnterBattle();
}

void ConsumablesViewModel::SaveInventory() {
    consumablesController.SaveInventory();
}
