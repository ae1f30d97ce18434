/*
 * Holds the state that the bank's window shows: one observable list of cells per currency, the
 * selected category and the promoted product. Each cell fixes its picture and price when it is
 * built, and changes only its amounts, sticker and promotion mark afterwards. The window creates
 * cells through the factory and shares ownership of them with whoever takes them from the lists.
 */
#pragma once

#include "engine/base/Observable.h"
#include "engine/services/Factory.h"
#include "game/economy/bank/StoreItemViewModel.h"
#include "game/ports/IBankServiceCoordinator.h"
#include "game/ui/binding/SpriteEntity.h"

class FlashSaleModel;
class IBankModel;
class PriceLocalizationAgent;

/// A currency pack's cell.
class CurrencyBankItemViewModel : public StoreItemViewModel {
    ENGINE_CLASS(CurrencyBankItemViewModel)
public:
    /// Takes the product, its offer, the index of its sprite and the sort priority.
    using Factory = engine::Factory<CurrencyBankItemViewModel, Product, std::optional<BankOffer>, int, int>;

    // The first four arguments match the factory's list and differ from pack to pack; the rest are
    // services. The helper is kept by reference and must outlive the cell.
    CurrencyBankItemViewModel(Product product, std::optional<BankOffer> offer, int index, int sortPriority,
                              IBankServiceHelper& helper, IBankServiceCoordinator& coordinator,
                              IBankServiceController& controller, FlashSaleModel& flashSale,
                              PriceLocalizationAgent& prices);

    // Follows the currency of the money in the pack, not the product's own type.
    ProductType ItemProductType() const;
    const SpriteEntity& MainImage() const { return mainImage; }
    const std::string& LocalizedPrice() const { return localizedPrice; }
    bool IsFlashSaleItem() const { return isFlashSaleItem; }

    const VQ::Price& CurrentCurrencyAmount() const { return currentAmount; }
    /// The regular amount, while HasOldCurrencyAmount says that an offer replaces it.
    const VQ::Price& OldCurrencyAmount() const { return oldAmount; }
    bool HasOldCurrencyAmount() const { return hasOldAmount; }
    const std::string& SaleStickerText() const { return stickerText; }

private:
    void UpdateSalesDependentElements();

    // A copy, so a later change to the bank's offers reaches the window only when the cells are
    // rebuilt.
    const std::optional<BankOffer> offer;
    IBankServiceHelper& helper;
    const SpriteEntity mainImage;
    const std::string localizedPrice;
    // Compared once, at construction: a flash sale that moves to another product does not change
    // an existing cell.
    const bool isFlashSaleItem;
    VQ::Price currentAmount, oldAmount;
    // Tells a missing regular amount from one of zero, since oldAmount holds a default price in
    // both cases.
    bool hasOldAmount = false;
    std::string stickerText;
};

/// The bank's window: the packs of both currencies, the largest first, and the category and product that the bank service promotes.
class BankViewModel : public ViewModelBase {
    ENGINE_CLASS(BankViewModel)
public:
    using Items = engine::ObservableList<std::shared_ptr<CurrencyBankItemViewModel>>;

    BankViewModel(IBankModel& bankModel, IBankServiceCoordinator& coordinator,
                  CurrencyBankItemViewModel::Factory& itemFactory);

    const Items& GoldStoreItems() const { return goldItems; }
    const Items& SilverStoreItems() const { return silverItems; }
    ProductType CurrentProductType() const { return currentProductType; }
    const std::string& PromotedItem() const { return promotedItem; }
    std::string NoAdsForPurchaseString() const;

    /// The window calls this when it opens.
    void InitializeStoresItems();

private:
    // Replaces the whole list, so cells held from an earlier filling are no longer the ones that
    // the window marks.
    void InitializeItemsByType(ProductType productType, Items& items);
    void OnStoreCategoryPromoting(ProductType type) { Set(currentProductType, type, "CurrentProductType"); }
    void ItemPromoting(const VequorProduct& product);
    void MarkPromotedItem();
    void NotEnoughMoneyTriggering(const VQ::Price& price);

    IBankModel& bankModel;
    CurrencyBankItemViewModel::Factory& itemFactory;
    Items goldItems, silverItems;
    // Gold until a promotion or a lack of money selects another category. Rebuilding the lists
    // leaves it alone.
    ProductType currentProductType = ProductType::Gold;
    // Kept by ID, not by cell, so the mark can be put on new cells after a rebuild.
    std::string promotedItem;
};
