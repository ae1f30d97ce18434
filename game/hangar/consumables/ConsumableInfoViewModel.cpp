/*
 * Keeps one consumable's shop card up to date and passes its clicks to the consumables controller.
 * Texts are rebuilt when the language changes, state and count when items change in the panel or
 * the inventory. A purchase runs from Buy through OnBuying to OnPurchaseEnded, and isBuying holds
 * the card inactive in between.
 */
#include "game/hangar/consumables/ConsumableInfoViewModel.h"

#include "engine/base/Format.h"
#include "game/consumables/inventory/ConsumableInventoryModel.h"
#include "game/consumables/inventory/ConsumableInventoryPanelModel.h"
#include "game/hangar/consumables/IConsumablesController.h"
#include "game/ui/localization/Localizer.h"

ENGINE_MEMBERS(ConsumableInfoViewModel, ViewModelBase) {
    using Card = ConsumableInfoViewModel;
    members.Source("inventoryPanel", &Card::inventoryPanel);
    members.Source("inventory", &Card::inventory);
    members.Step("UpdateState", &Card::UpdateState).OnChange({"Items"});
    members.Step("UpdateCount", &Card::UpdateCount).OnChange({"Items"});
    members.Step("UpdateTexts", &Card::UpdateTexts).OnEvent({EventId::OnLanguageChange});
    members.Property("ConsumableName", &Card::ConsumableName);
    members.Property("Image", &Card::Image);
    members.Property("State", &Card::State);
    members.Property("Description", &Card::Description);
    members.Property("Details", &Card::Details);
    members.Property("CountToBuy", &Card::CountToBuy);
    members.Property("Count", &Card::Count);
    members.Property("IsVip", &Card::IsVip);
    members.Property("Price", &Card::Price);
    members.Operation("Toggle", &Card::Toggle);
    members.Operation("Buy", &Card::Buy);
}

ConsumableInfoViewModel::ConsumableInfoViewModel(std::shared_ptr<IConsumableInfoModel> consumable,
                                                 ConsumableInventoryPanelModel& inventoryPanel,
                                                 ConsumableInventoryModel& inventory,
                                                 IConsumablesController& consumablesController)
    : consumable(std::move(consumable)),
      inventoryPanel(&inventoryPanel),
      inventory(&inventory),
      consumablesController(consumablesController) {
    // Filled here, so that the card is complete before the first change or language event.
    UpdateTexts();
    UpdateState();
    UpdateCount();
}

ConsumableInfoViewModel::~ConsumableInfoViewModel() {
    // The handlers for the outcome exist only during a purchase; left in place, they would be
    // called on a destroyed card.
    if (isBuying) StopWaitingForPurchase();
}

void ConsumableInfoViewModel::UpdateTexts() {
    Set(description, consumable->LocalizedBonus(), "Description");
    Set(details, consumable->LocalizedDescription(), "Details");
    Set(countToBuy, engine::Format("{0} {1}", consumable->CountToBuy(), Localizer::GetText("pieces")),
        "CountToBuy");
}

void ConsumableInfoViewModel::UpdateState() {
    // A running purchase outranks the slot: a card that is in the panel shows Inactive until the
    // purchase ends, then Selected again.
    const InfoState idle = inventoryPanel->Holds(consumable->Id()) ? InfoState::Selected : InfoState::Normal;
    Set(state, isBuying ? InfoState::Inactive : idle, "State");
}

void ConsumableInfoViewModel::UpdateCount() {
    const ConsumableInventoryItemModel* owned = inventory->Find(consumable->Id());
    // No entry gives an empty text, while an entry with a count of 0 shows "0".
    Set(count, owned ? std::to_string(owned->Count) : "", "Count");
}

void ConsumableInfoViewModel::Toggle() {
    // The card doesn't set its own state here; UpdateState follows once the panel's items change.
    consumablesController.ToggleConsumable(*consumable);
}

void ConsumableInfoViewModel::Buy() {
    // Listening only during the call, a refused card doesn't take the next purchase for its own.
    consumablesController.OnConsumableBuying.Add(this, &ConsumableInfoViewModel::OnBuying);
    // If the controller announces the purchase within this call, OnBuying marks the card;
    // otherwise the card stays as it was.
    consumablesController.BuyConsumable(*consumable);
    consumablesController.OnConsumableBuying.Remove(this, &ConsumableInfoViewModel::OnBuying);
}

void ConsumableInfoViewModel::OnBuying() {
    isBuying = true;
    // Success and failure share one handler, since either way the card only has to become usable
    // again.
    consumablesController.OnConsumableBoughtSuccess.Add(this, &ConsumableInfoViewModel::OnPurchaseEnded);
    consumablesController.ConsumableBoughtFailed.Add(this, &ConsumableInfoViewModel::OnPurchaseEnded);
    UpdateState();
}

void ConsumableInfoViewModel::OnPurchaseEnded(int id) {
    // The events carry the id of any consumable, so the end of another card's purchase is ignored.
    if (id != consumable->Id()) return;
    StopWaitingForPurchase();
    UpdateState();
}

// Leaves the refresh to the caller, because the destructor needs none.
void ConsumableInfoViewModel::StopWaitingForPurchase() {
    isBuying = false;
    consumablesController.OnConsumableBoughtSuccess.Remove(this, &ConsumableInfoViewModel::OnPurchaseEnded);
    consumablesController.ConsumableBoughtFailed.Remove(this, &ConsumableInfoViewModel::OnPurchaseEnded);
}
