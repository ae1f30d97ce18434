/*
 * Fills the card from its kit, watches the offer on the timer and hands a click on the buy button
 * to the kits controller. The card makes no VIP or money check of its own; it supplies the kit and
 * the price on display.
 */
#include "game/hangar/consumables/ConsumableKitOfferItem.h"

#include "game/hangar/consumables/IConsumableKitsController.h"
#include "game/model/catalogue/ConsumableKitsInfoModel.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/PriceRenderer.h"

ENGINE_MEMBERS(ConsumableKitOfferItem, FactoryItem) {
    members.Required("priceRenderer", &ConsumableKitOfferItem::priceRenderer);
    members.Required("oldPriceRenderer", &ConsumableKitOfferItem::oldPriceRenderer);
    members.Required("lblInfo", &ConsumableKitOfferItem::lblInfo);
    members.Service(&ConsumableKitOfferItem::consumableKitsController);
    members.Operation("OnBuyButtonClick", &ConsumableKitOfferItem::OnBuyButtonClick);
}

void ConsumableKitOfferItem::Initialize(std::shared_ptr<ConsumableKitsInfoModel> offeredKit) {
    kit = std::move(offeredKit);
    // Returning before the subscription keeps OnTimerTick, which uses kit unchecked, from running
    // without one.
    if (!kit) return GetObject().Destroy();
    lblInfo->SetText(Localizer::GetText(kit->LocalizationKey()));
    priceRenderer->SetPrice(kit->DiscountedPrice().value_or(VQ::Price()));
    oldPriceRenderer->SetPrice(kit->Price().value_or(VQ::Price()));
    subscriptions.Add(EventId::TimerTick, {this, &ConsumableKitOfferItem::OnTimerTick});
}

void ConsumableKitOfferItem::OnTimerTick(EventId, EventInfo*) {
    if (!kit->HasActiveDiscount()) GetObject().Destroy();
}

void ConsumableKitOfferItem::OnBuyButtonClick() {
    // The price comes from the renderer, so the purchase carries the amount the player was looking
    // at, even if the kit's discount has changed since.
    if (kit) consumableKitsController->BuyKit(*kit, priceRenderer->Price());
}
