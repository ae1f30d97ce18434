/*
 * Holds what the consumables page displays, a list of cards and a readiness flag, along with the
 * commands behind it. Both values change through Set, which is given the property's name, so a
 * direct assignment would bypass that path.
 */
#pragma once

#include "game/ui/binding/ViewModelBase.h"

class ConsumableInventoryModel;
class ConsumableInventoryPanelModel;
class ConsumablesModel;
class IConsumablesController;

/// The consumables page of the shop: one ConsumableInfoViewModel for each that is on sale.
class ConsumablesViewModel : public ViewModelBase {
    ENGINE_CLASS(ConsumablesViewModel)
public:
    ConsumablesViewModel(ConsumablesModel& consumablesModel, IConsumablesController& consumablesController,
                         ConsumableInventoryPanelModel& inventoryPanelModel,
                         ConsumableInventoryModel& inventoryModel);

    const ViewModelList& InfoViewModels() const { return infoViewModels; }
    /// A map is chosen.
    bool IsReadyForBattle() const { return isReadyForBattle; }

    void GoToBattle();
    void SaveInventory();
    void DisableReadyForBattle() { Set(isReadyForBattle, false, "IsReadyForBattle"); }

protected:
    void Disposing() override;

private:
    void UpdateConsumableInfoViewModels();
    void EnableReadyForBattle() { Set(isReadyForBattle, true, "IsReadyForBattle"); }

    ViewModelList infoViewModels;
    bool isReadyForBattle = false;
    // A pointer, unlike its neighbours, because the member table takes its address as a pointer to
    // member, and C++ has none for references.
    ConsumablesModel* consumablesModel;
    IConsumablesController& consumablesController;
    ConsumableInventoryPanelModel& inventoryPanelModel;
    ConsumableInventoryModel& inventoryModel;
};
