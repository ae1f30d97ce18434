#pragma once

#include "engine/base/Observable.h"
#include "engine/services/Factory.h"
#include "game/ports/IBankServiceCoordinator.h"
#include "game/ui/binding/SpriteEntity.h"
#include "game/ui/binding/ViewModelBase.h"

class FlashSaleModel;
class IBankModel;
class PriceLocalizationAgent;

/// A currency pack's cell.
class CurrencyBankItemViewModel : public ViewModelBase {
    ENGINE_CLASS(CurrencyBankItemViewModel)
public:
    using Product = std::shared_ptr<VequorProduct>;
    /// Takes the product, its offer, the index of its sprite and the sort priority.
    using Factory = engine::Factory<CurrencyBankItemViewModel, Product, std::optional<BankOffer>, int, int>;

    CurrencyBankItemViewModel(Product product, std::optional<BankOffer> offer, int index, int sortPriority,
                              IBankServiceHelper& helper, IBankServiceCoordinator& coordinator,
                              IBankServiceController& controller, FlashSaleModel& flashSale,
                              PriceLocalizationAgent& prices);

    const std::string& VequorProductId() const { return product->ID; }
    ProductType ItemProductType() const;
    int SortPriority() const { return sortPriority; }
    const SpriteEntity& MainImage() const { return mainImage; }
    const std::string& LocalizedPrice() const { return localizedPrice; }
    bool IsFlashSaleItem() const { return isFlashSaleItem; }
    bool IsPromoted() const { return isPromoted; }
    /// The window's promoted product has changed.
    void SetPromotedItem(std::string_view id) { Set(isPromoted, id == product->ID, "IsPromoted"); }

    const VQ::Price& CurrentCurrencyAmount() const { return currentAmount; }
    /// The regular amount, while HasOldCurrencyAmount says that an offer replaces it.
    const VQ::Price& OldCurrencyAmount() const { return oldAmount; }
    bool HasOldCurrencyAmount() const { return hasOldAmount; }
    const std::string& SaleStickerText() const { return stickerText; }

    /// Opens the bank on this pack.
    void GoToProduct() { coordinator.TriggerPromoteItem(product->ID); }

private:
    void UpdateSalesDependentElements();

    const Product product;
    const std::optional<BankOffer> offer;
    const int sortPriority;
    IBankServiceHelper& helper;
    IBankServiceCoordinator& coordinator;
    const SpriteEntity mainImage;
    const std::string localizedPrice;
    const bool isFlashSaleItem;
    VQ::Price currentAmount, oldAmount;
    bool hasOldAmount = false, isPromoted = false;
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
    void InitializeItemsByType(ProductType productType, Items& items);
    void OnStoreCategoryPromoting(ProductType type) { Set(currentProductType, type, "CurrentProductType"); }
    void ItemPromoting(const VequorProduct& product);
    void MarkPromotedItem();
    void NotEnoughMoneyTriggering(const VQ::Price& price);

    IBankModel& bankModel;
    CurrencyBankItemViewModel::Factory& itemFactory;
    Items goldItems, silverItems;
    ProductType currentProductType = ProductType::Gold;
    std::string promotedItem;
};
