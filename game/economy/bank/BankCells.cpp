/*
 * Fills the bank's cells from their products. Initialize of a subclass sets what doesn't depend on
 * the time and hands the product to Show, which stores it, writes the price and calls the virtual
 * UpdateElements. If offers are running at the first Show, UpdateElements is also put on a timer
 * for their end, so that the cell then redraws itself without them.
 */
#include "game/economy/bank/BankCells.h"

#include "game/app/VequorTimer.h"
#include "game/economy/PriceLocalizationAgent.h"
#include "game/economy/bank/BankModel.h"
#include "game/economy/bank/Products.h"
#include "game/economy/vip/VipDuration.h"
#include "game/model/IProfile.h"
#include "game/ports/IBankServiceCoordinator.h"
#include "game/ui/widgets/Countdown.h"
#include "game/ui/widgets/PriceRenderer.h"

ENGINE_MEMBERS(PurchasableItem, engine::Component) {
    members.Required("localizedPrice", &PurchasableItem::localizedPrice);
    members.Required("mainImage", &PurchasableItem::mainImage);
    members.Required("spriteAtlas", &PurchasableItem::spriteAtlas);
    members.Operation("Promote", &PurchasableItem::Promote);
    members.Service(&PurchasableItem::bankModel);
    members.Service(&PurchasableItem::priceLocalizationAgent);
    members.Service(&PurchasableItem::coordinator);
}

ENGINE_MEMBERS(CurrencyItem, PurchasableItem) {
    members.Required("priceRenderer", &CurrencyItem::priceRenderer);
    members.Required("oldPriceRenderer", &CurrencyItem::oldPriceRenderer);
    members.Required("saleStickerText", &CurrencyItem::saleStickerText);
    members.Field("objectsActivatedForGold", &CurrencyItem::objectsActivatedForGold);
    members.Field("objectsActivatedForSilver", &CurrencyItem::objectsActivatedForSilver);
}

ENGINE_MEMBERS(VIPItem, PurchasableItem) {
    members.Required("lblExpiration", &VIPItem::lblExpiration);
    members.Required("oldPrice", &VIPItem::oldPrice);
    members.Field("freeTrialTimeObjects", &VIPItem::freeTrialTimeObjects);
    members.Service(&VIPItem::limits);
    members.Service(&VIPItem::profile);
}

void PurchasableItem::Show(std::shared_ptr<VequorProduct> shown) {
    // The exchange returns the former product, which is null just the first time. A cell that is
    // reused for another product therefore doesn't subscribe to the timer again.
    const bool isFirst = !std::exchange(product, std::move(shown));
    if (isFirst && SpecialOfferIsActive())
        VequorTimer::Subscribe(bankModel->OffersEndTime(), {this, &PurchasableItem::UpdateElements});
    localizedPrice->SetText(priceLocalizationAgent->GetLocalizedString(product->ID));
    UpdateElements();
}

void PurchasableItem::SetSprite(std::string_view spriteName) {
    mainImage->SetSprite(spriteAtlas->Find(spriteName));
}

bool PurchasableItem::SpecialOfferIsActive() const {
    return SecondsUntil(bankModel->OffersEndTime()) > 0;
}

void PurchasableItem::Promote() {
    // A cell that has no product yet ignores the click.
    if (product) coordinator->TriggerPromoteItem(*product);
}

// --- Currency

void CurrencyItem::Initialize(std::shared_ptr<VequorProduct> pack, std::optional<BankOffer> offer,
                              int order) {
    // Must be stored before Show, which calls UpdateElements and so reads it at once.
    bankOffer = std::move(offer);
    SetSprite(Bank::PackSpriteName(*pack, order));
    // Whatever isn't gold is treated as silver, so one of the two groups of objects is on and the
    // other off.
    const bool isGold = Bank::AmountOf(*pack).Currency == VQ::PriceCurrency::Gold;
    for (const auto& object : objectsActivatedForGold)
        object->SetActive(isGold);
    for (const auto& object : objectsActivatedForSilver)
        object->SetActive(!isGold);
    // Comes last because it moves `pack` away, which the lines above still read.
    Show(std::move(pack));
}

void CurrencyItem::UpdateElements() {
    // The offer is passed as null when the pack has none or the offers are over. The timer's call
    // thus comes out with the regular amounts, though `bankOffer` itself is still filled.
    const Bank::PackAmounts amounts(*product, bankOffer && SpecialOfferIsActive() ? &*bankOffer : nullptr,
                                    bankModel->HasOfferIn(Bank::AmountOf(*product).Currency));
    priceRenderer->SetPrice(amounts.current);
    oldPriceRenderer->GetObject().SetActive(amounts.old.has_value());
    if (amounts.old) oldPriceRenderer->SetPrice(*amounts.old);
    saleStickerText->SetText(amounts.sticker);
    // An empty text hides the whole sticker and not just its label.
    saleStickerText->GetObject().Parent()->SetActive(!amounts.sticker.empty());
}

// --- VIP time

void VIPItem::Initialize(std::shared_ptr<VequorProduct> vipTime) {
    SetSprite(Bank::VipSpriteName(*vipTime));
    // Must run before Show, which takes the product over.
    for (const auto& object : freeTrialTimeObjects)
        object->SetActive(vipTime->TrialInSeconds > 0);
    Show(std::move(vipTime));
}

void VIPItem::UpdateElements() {
    // OnEnable can call this before Initialize has given the cell a product.
    if (!product) return;
    const VipDuration duration(*product, *bankModel, *limits, *profile);
    lblExpiration->SetText(duration.text);
    oldPrice->SetText(duration.oldText);
    // Without a former duration to compare with, the old label is hidden.
    oldPrice->GetObject().SetActive(!duration.oldText.empty());
}
