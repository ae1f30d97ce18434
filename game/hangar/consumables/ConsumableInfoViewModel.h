/*
 * Declares the view model behind one shop card. Name, image, price and VIP mark are read straight
 * from the consumable, while texts, count and state are stored and refreshed by the Update
 * methods.
 */
#pragma once

#include "game/consumables/IConsumableInfoModel.h"
#include "game/ui/binding/ViewModelBase.h"

class ConsumableInventoryModel;
class ConsumableInventoryPanelModel;
class IConsumablesController;

/// The card of one consumable in the shop.
class ConsumableInfoViewModel : public ViewModelBase {
    ENGINE_CLASS(ConsumableInfoViewModel)
public:
    /// Selected: in a battle slot. Inactive: its purchase is running.
    ENGINE_NESTED_ENUM(InfoState, Normal = 0, Selected = 1, Inactive = 2)

    ConsumableInfoViewModel(std::shared_ptr<IConsumableInfoModel> consumable,
                            ConsumableInventoryPanelModel& inventoryPanel,
                            ConsumableInventoryModel& inventory,
                            IConsumablesController& consumablesController);
    ~ConsumableInfoViewModel() override;

    const std::string& ConsumableName() const { return consumable->Name(); }
    SpriteEntity Image() const { return {consumable->AtlasId(), consumable->Icon()}; }
    InfoState State() const { return state; }
    /// What it does in figures, and in words.
    const std::string& Description() const { return description; }
    const std::string& Details() const { return details; }
    const std::string& CountToBuy() const { return countToBuy; }
    /// Empty for one that the player never had.
    const std::string& Count() const { return count; }
    bool IsVip() const { return consumable->IsVip(); }
    VQ::Price Price() const { return consumable->Price(); }

    void Toggle();
    void Buy();

private:
    void UpdateTexts();
    void UpdateState();
    void UpdateCount();
    void OnBuying();
    void OnPurchaseEnded(int id);
    void StopWaitingForPurchase();

    // Must not be null: the constructor reads it at once.
    std::shared_ptr<IConsumableInfoModel> consumable;
    ConsumableInventoryPanelModel* inventoryPanel;
    ConsumableInventoryModel* inventory;
    // Not owned, and must outlive the card, whose destructor may still unsubscribe from it.
    IConsumablesController& consumablesController;
    InfoState state = InfoState::Normal;
    // Stored in the card because the getters hand out references to them.
    std::string description, details, countToBuy, count;
    // True from OnBuying until the purchase of this id ends; it also tells the destructor whether
    // handlers are left to remove.
    bool isBuying = false;
};
