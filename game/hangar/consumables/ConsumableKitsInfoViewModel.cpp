/*
 * Presents one kit to the bound view and follows its purchase. BuyKit calls the controller, which
 * raises OnConsumableKitBuying only once the VIP and money checks are passed; OnBuying then turns
 * the card Inactive and waits for either outcome event, and OnPurchaseEnded turns it Active again.
 * The state also tells whether the outcome handlers are registered, which the destructor relies
 * on.
 */
#include "game/hangar/consumables/ConsumableKitsInfoViewModel.h"

#include "engine/base/Culture.h"
#include "engine/interface/Font.h"
#include "game/economy/rewards/EntityViewModel.h"
#include "game/hangar/consumables/IConsumableKitsController.h"
#include "game/ui/localization/Localizer.h"

using Card = ConsumableKitsInfoViewModel;

ENGINE_MEMBERS(ConsumableKitsInfoViewModel, ViewModelBase) {
    members.Step("UpdateDescription", &Card::UpdateDescription).OnEvent({EventId::OnLanguageChange});
    members.Property("EntityViewModels", &Card::EntityViewModels);
    members.Property("State", &Card::State);
    members.Property("HasDiscount", &Card::HasDiscount);
    members.Property("Discount", &Card::Discount);
    members.Property("Description", &Card::Description);
    members.Property("Image", &Card::Image);
    members.Property("IsVip", &Card::IsVip);
    members.Property("Price", &Card::Price);
    members.Property("DiscountedPrice", &Card::DiscountedPrice);
    members.Property("SortPriority", &Card::SortPriority);
    members.Operation("SetCurrentViewModel", &Card::SetCurrentViewModel);
    members.Operation("BuyKit", &Card::BuyKit);
}

Card::ConsumableKitsInfoViewModel(std::shared_ptr<ConsumableKitsInfoModel> kit,
                                  IConsumableKitsController& consumableKitsController, int sortPriority)
    : kit(std::move(kit)),
      consumableKitsController(consumableKitsController),
      sortPriority(sortPriority),
      discountedPrice(this->kit->DiscountedPrice()) {
    for (const auto& entity : this->kit->Items()) {
        entityViewModels.push_back(std::make_shared<EntityViewModel>(entity));
        entityViewModels.back()->Initialize();
    }
    UpdateDescription();
}

Card::~ConsumableKitsInfoViewModel() {
    // A purchase can outlast its card, as the kits page replaces its cards whenever the model
    // changes. The controller must not keep handlers of a destroyed card.
    if (state == KitState::Inactive) StopWaitingForPurchase();
}

void Card::UpdateDescription() {
    // Runs again on a language change, since the stored text is already translated.
    Set(description, engine::TextCulture().Upper(Localizer::GetText(kit->LocalizationKey())), "Description");
}

void Card::BuyKit() {
    // Listening only during the call, a refused card doesn't take the next purchase for its own.
    consumableKitsController.OnConsumableKitBuying.Add(this, &Card::OnBuying);
    // If the purchase goes ahead, OnBuying has run by the time this returns, because the money
    // check calls back inside the call.
    consumableKitsController.BuyKit(*kit, discountedPrice.value_or(VQ::Price()));
    consumableKitsController.OnConsumableKitBuying.Remove(this, &Card::OnBuying);
}

void Card::OnBuying() {
    // Both outcomes lead to the same handler: the card only needs to know that the wait is over.
    consumableKitsController.OnConsumableKitBoughtSuccess.Add(this, &Card::OnPurchaseEnded);
    consumableKitsController.OnConsumableKitBoughtFailed.Add(this, &Card::OnPurchaseEnded);
    Set(state, KitState::Inactive, "State");
}

void Card::OnPurchaseEnded() {
    StopWaitingForPurchase();
    Set(state, KitState::Active, "State");
}

void Card::StopWaitingForPurchase() {
    consumableKitsController.OnConsumableKitBoughtSuccess.Remove(this, &Card::OnPurchaseEnded);
    consumableKitsController.OnConsumableKitBoughtFailed.Remove(this, &Card::OnPurchaseEnded);
}
