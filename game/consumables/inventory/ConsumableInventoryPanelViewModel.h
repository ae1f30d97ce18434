/*
 * Declares what the page binds to: a panel with a list of slots, each with an image, a count and a
 * toggle. Slots don't update themselves; the panel replaces them with new ones. Both types borrow
 * the same controller, which must outlive them.
 */
#pragma once

#include "game/consumables/inventory/ConsumableInventoryModel.h"
#include "game/ui/binding/ViewModelBase.h"

class ConsumableInventoryPanelModel;
class IConsumableInventoryPanelController;

/// One battle slot. Any change of the slots replaces it.
class ConsumableInventoryPanelItemViewModel : public ViewModelBase {
    ENGINE_CLASS(ConsumableInventoryPanelItemViewModel)
public:
    ConsumableInventoryPanelItemViewModel(ConsumableInventoryItemModel slot,
                                          IConsumableInventoryPanelController& panelController)
        : slot(std::move(slot)), panelController(panelController) {}

    SpriteEntity Image() const;
    /// Empty for none.
    std::string Count() const { return slot.Count > 0 ? std::to_string(slot.Count) : ""; }
    /// Empties the slot.
    void Toggle();

private:
    // A copy, so it keeps showing what the slot held when the list was built. Its shared pointer
    // keeps the consumable alive even after the catalogue is replaced.
    const ConsumableInventoryItemModel slot;
    IConsumableInventoryPanelController& panelController;
};

/// The battle slots. It fills the free ones whenever the hangar starts.
class ConsumableInventoryPanelViewModel : public ViewModelBase {
    ENGINE_CLASS(ConsumableInventoryPanelViewModel)
public:
    ConsumableInventoryPanelViewModel(ConsumableInventoryPanelModel& panelModel,
                                      IConsumableInventoryPanelController& panelController)
        : panelModel(&panelModel), panelController(panelController) {}

    const ViewModelList& InventoryItemViewModels() const { return inventoryItemViewModels; }
    // Called by the page, and by UpdateElements at the start of the hangar.
    void FillConsumables();

private:
    void UpdateElements();
    void UpdateInventoryItemViewModels();

    ViewModelList inventoryItemViewModels;
    // A pointer and not a reference, because it is registered as a source through a pointer to
    // member, which C++ doesn't allow for reference members.
    ConsumableInventoryPanelModel* panelModel;
    IConsumableInventoryPanelController& panelController;
};
