/*
 * Holds what the view binds to for one kit. Some getters read the kit live, while the discounted
 * price, the reward view models and the upper-cased description are stored in the card. A click
 * leaves through OnClicked, a purchase through the controller.
 */
#pragma once

#include "game/model/catalogue/ConsumableKitsInfoModel.h"
#include "game/ui/binding/SpriteEntity.h"
#include "game/ui/binding/ViewModelBase.h"

class IConsumableKitsController;

/// The card of one kit, in the shop and among the special offers.
class ConsumableKitsInfoViewModel : public ViewModelBase {
    ENGINE_CLASS(ConsumableKitsInfoViewModel)
public:
    /// Inactive: its purchase is running.
    ENGINE_NESTED_ENUM(KitState, Active = 0, Inactive = 1)

    ConsumableKitsInfoViewModel(std::shared_ptr<ConsumableKitsInfoModel> kit,
                                IConsumableKitsController& consumableKitsController, int sortPriority);
    ~ConsumableKitsInfoViewModel() override;

    /// An EntityViewModel for each reward in it.
    const ViewModelList& EntityViewModels() const { return entityViewModels; }
    KitState State() const { return state; }
    // Asked of the kit on each call, so it can turn false while discountedPrice keeps its value
    // from construction; the kits page rebuilds its cards on DiscountStateChanged.
    bool HasDiscount() const { return kit->HasActiveDiscount(); }
    std::string Discount() const { return std::to_string(kit->DiscountVal()) + "%"; }
    const std::string& Description() const { return description; }
    SpriteEntity Image() const { return {AtlasId::Consumables, kit->IconName()}; }
    bool IsVip() const { return kit->IsForVip(); }
    std::optional<VQ::Price> Price() const { return kit->Price(); }
    std::optional<VQ::Price> DiscountedPrice() const { return discountedPrice; }
    int SortPriority() const { return sortPriority; }

    // Selects nothing itself; whoever subscribed to OnClicked receives this card.
    void SetCurrentViewModel() { OnClicked(*this); }
    void BuyKit();

    engine::Event<ConsumableKitsInfoViewModel&> OnClicked;

private:
    void UpdateDescription();
    void OnBuying();
    void OnPurchaseEnded();
    void StopWaitingForPurchase();

    // Shared with the catalogue, so the kit stays valid after the model has replaced its map.
    std::shared_ptr<ConsumableKitsInfoModel> kit;
    IConsumableKitsController& consumableKitsController;
    int sortPriority;
    const std::optional<VQ::Price> discountedPrice;  // as the card shows it; another one needs another card
    ViewModelList entityViewModels;
    // Inactive from OnBuying to OnPurchaseEnded, the span in which the outcome handlers are
    // registered.
    KitState state = KitState::Active;
    std::string description;
};
