/*
 * Turns the bank's catalogue into two sorted lists of pack cells and keeps their amounts and
 * promotion marks current. InitializeStoresItems rebuilds both lists, and the factory gives each
 * cell its product, a copy of its offer and a sprite index. After that the coordinator's events
 * change the shown category or the promoted product, while the end of the offers makes the cells
 * that subscribed recompute their amounts. Promotions are stored in the window, so they survive a
 * rebuild.
 */
#include "game/economy/bank/BankViewModel.h"

#include <algorithm>

#include "engine/services/Container.h"
#include "game/economy/PriceLocalizationAgent.h"
#include "game/economy/bank/Products.h"
#include "game/economy/offers/FlashSale.h"
#include "game/model/GameData.h"
#include "game/ui/localization/Localizer.h"

// Names such as "OldCurrencyAmount" are repeated in the Set calls below, so a rename has to touch
// both places.
ENGINE_MEMBERS(CurrencyBankItemViewModel, StoreItemViewModel) {
    members.Property("ItemProductType", &CurrencyBankItemViewModel::ItemProductType);
    members.Property("MainImage", &CurrencyBankItemViewModel::MainImage);
    members.Property("LocalizedPrice", &CurrencyBankItemViewModel::LocalizedPrice);
    members.Property("IsFlashSaleItem", &CurrencyBankItemViewModel::IsFlashSaleItem);
    members.Property("CurrentCurrencyAmount", &CurrencyBankItemViewModel::CurrentCurrencyAmount);
    members.Property("OldCurrencyAmount", &CurrencyBankItemViewModel::OldCurrencyAmount);
    members.Property("HasOldCurrencyAmount", &CurrencyBankItemViewModel::HasOldCurrencyAmount);
    members.Property("SaleStickerText", &CurrencyBankItemViewModel::SaleStickerText);
}

ENGINE_MEMBERS(BankViewModel, ViewModelBase) {
    members.Property("GoldStoreItems", &BankViewModel::GoldStoreItems);
    members.Property("SilverStoreItems", &BankViewModel::SilverStoreItems);
    members.Property("CurrentProductType", &BankViewModel::CurrentProductType);
    members.Property("PromotedItem", &BankViewModel::PromotedItem);
    members.Property("NoAdsForPurchaseString", &BankViewModel::NoAdsForPurchaseString);
    members.Operation("InitializeStoresItems", &BankViewModel::InitializeStoresItems);
}

// --- A pack

CurrencyBankItemViewModel::CurrencyBankItemViewModel(Product shown, std::optional<BankOffer> offer, int index,
                                                     int sortPriority, IBankServiceHelper& helper,
                                                     IBankServiceCoordinator& coordinator,
                                                     IBankServiceController& controller,
                                                     FlashSaleModel& flashSale,
                                                     PriceLocalizationAgent& prices)
    : StoreItemViewModel(std::move(shown), sortPriority, coordinator),
      offer(std::move(offer)),
      helper(helper),
      mainImage{AtlasId::Bank, Bank::PackSpriteName(*product, index)},
      localizedPrice(prices.GetLocalizedString(product->ID)),
      isFlashSaleItem(product->ID == flashSale.FlashSaleItemId()) {
    // Reads the member, because the parameter of the same name has been moved from. Only a cell
    // with an offer, built while a special offer is active, has amounts that the end of the offers
    // can change; the others do not subscribe.
    if (this->offer && helper.CheckIfSpecialOfferIsActive())
        controller.OffersExpired.Add(this, &CurrencyBankItemViewModel::UpdateSalesDependentElements);
    UpdateSalesDependentElements();
}

ProductType CurrencyBankItemViewModel::ItemProductType() const {
    return Bank::CategoryOf(Bank::AmountOf(*product).Currency);
}

// Runs in the constructor and again when the offers expire. It recomputes everything from the
// product, so it can be repeated without adding to earlier results.
void CurrencyBankItemViewModel::UpdateSalesDependentElements() {
    const VQ::PriceCurrency currency = Bank::AmountOf(*product).Currency;
    // An offer counts only while the special offer is active and the currency's limit has not been
    // reached. Otherwise the cell shows the regular pack.
    const bool applies =
        offer && !helper.CheckIfLimitReachedForCurrency(currency) && helper.CheckIfSpecialOfferIsActive();
    // The offer is dereferenced only if it applies, which implies that it exists. PackAmounts
    // copies its price and keeps no pointer.
    const Bank::PackAmounts amounts(*product, applies ? &*offer : nullptr,
                                    helper.CheckIfSaleIsGoingForCurrency(currency));
    Set(currentAmount, amounts.current, "CurrentCurrencyAmount");
    // Without an old amount this falls back to a default price, so the flag set next is what tells
    // a view whether to show it.
    Set(oldAmount, amounts.old.value_or(VQ::Price()), "OldCurrencyAmount");
    Set(hasOldAmount, amounts.old.has_value(), "HasOldCurrencyAmount");
    Set(stickerText, amounts.sticker, "SaleStickerText");
}

// --- The window

BankViewModel::BankViewModel(IBankModel& bankModel, IBankServiceCoordinator& coordinator,
                             CurrencyBankItemViewModel::Factory& itemFactory)
    : bankModel(bankModel), itemFactory(itemFactory) {
    // Listening starts here, before there are cells. A product promoted early is only stored, and
    // InitializeStoresItems marks it later.
    coordinator.OnStoreCategoryPromoted.Add(this, &BankViewModel::OnStoreCategoryPromoting);
    coordinator.OnItemPromoted.Add(this, &BankViewModel::ItemPromoting);
    coordinator.OnNotEnoughMoney.Add(this, &BankViewModel::NotEnoughMoneyTriggering);
}

std::string BankViewModel::NoAdsForPurchaseString() const {
    // With zero days the result is empty. The text is looked up on each call, so it follows the
    // current language.
    return GameData::adsFreeDaysQuantity ? Localizer::GetText("lblAdsFree", GameData::adsFreeDaysQuantity)
                                         : "";
}

// Missing money leads to the packs of that currency: a price in gold selects Gold, any other
// currency Silver.
void BankViewModel::NotEnoughMoneyTriggering(const VQ::Price& price) {
    OnStoreCategoryPromoting(Bank::CategoryOf(price.Currency));
}

void BankViewModel::ItemPromoting(const VequorProduct& product) {
    Set(promotedItem, product.ID, "PromotedItem");
    MarkPromotedItem();
}

void BankViewModel::InitializeStoresItems() {
    InitializeItemsByType(ProductType::Gold, goldItems);
    InitializeItemsByType(ProductType::Silver, silverItems);
    MarkPromotedItem();
}

// Goes through both lists, because the cell promoted before may be in the other one and has to
// lose its mark.
void BankViewModel::MarkPromotedItem() {
    for (const Items* items : {&goldItems, &silverItems}) {
        for (const auto& item : *items)
            item->SetPromotedItem(promotedItem);
    }
}

void BankViewModel::InitializeItemsByType(ProductType productType, Items& items) {
    items.Clear();
    auto products = Bank::ActiveProducts(bankModel, productType);
    // Largest amount first. The sort is stable, so packs of equal size keep the catalogue's order.
    std::ranges::stable_sort(products, std::greater(),
                             [](const auto& pack) { return Bank::AmountOf(*pack).Value; });
    // Larger packs get higher sprite indexes. Three packs get 3, 2, 1; seven start at 5 and get 5,
    // 4, 3, 2, 1, 0, -1, where PackSpriteName raises the last to 0. Without the limit, seven would
    // start at 7 and the three largest would share sprite 5.
    int index = std::min(static_cast<int>(products.size()), Bank::CURRENCY_SPRITE_ORDER_LIMIT);
    for (const auto& product : products) {
        const BankOffer* offer = bankModel.BankOffers().Find(product->ID);
        items.Add(itemFactory.Create(product, offer ? std::optional(*offer) : std::nullopt, index--,
                                     Bank::kDefaultSortPriority));
    }
}
