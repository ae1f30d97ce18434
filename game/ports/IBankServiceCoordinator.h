// The bank as the other features see it. Every purchase with silver or gold goes through it:
//
//     bank.TriggerMoneyAvailabilityActions(price, [&] { SendPurchase(); });
#pragma once

#include <functional>

#include "engine/base/Delegate.h"
#include "game/model/records/BankRecords.h"

/// The money check, and navigation to the bank's pages.
class IBankServiceCoordinator {
public:
    using Action = std::function<void()>;

    virtual ~IBankServiceCoordinator() = default;

    /// Runs the first callback inside this call when the player has the money; it writes nothing off. Otherwise it
    /// goes on as TriggerNotEnoughMoney. Either callback may be empty. While another purchase waits for its response,
    /// neither runs: a second press must not pay twice.
    virtual void TriggerMoneyAvailabilityActions(const VQ::Price& price, Action onEnoughMoneyCallback,
                                                 Action notEnoughMoneyCallback = {}) = 0;
    /// Shows a message box. When it is closed, the callback runs and the bank opens at that currency.
    virtual void TriggerNotEnoughMoney(const VQ::Price& price, Action onNotEnoughMoney = {}) = 0;

    /// Opens the product's category and highlights it. An unknown id is logged.
    virtual void TriggerPromoteItem(std::string_view productName) = 0;
    virtual void TriggerPromoteItem(const VequorProduct& product) = 0;
    /// Opens the bank, or the page that overrides it, at that category.
    virtual void TriggerPromoteStoreCategory(ProductType productType) = 0;
    /// Changes the category without opening anything.
    virtual void TriggerStoreCategory(ProductType productType) = 0;

    /// That category has a page of its own. An engine::Error when it has one already.
    virtual void AddBankNavigationOverride(ProductType productType,
                                           engine::Delegate<void()> navigationOverride) = 0;
    virtual void RemoveBankNavigationOverride(ProductType productType) = 0;

    engine::Event<> OnNavigateToBank;
    engine::Event<ProductType> OnStoreCategoryPromoted;
    engine::Event<const VequorProduct&> OnItemPromoted;
    engine::Event<const VQ::Price&> OnNotEnoughMoney;
};

/// Checks that change nothing.
class IBankServiceHelper {
public:
    virtual ~IBankServiceHelper() = default;
    virtual bool CheckIfEnoughMoney(const VQ::Price& price) const = 0;
    /// The offers' common end time is still ahead.
    virtual bool CheckIfSpecialOfferIsActive() const = 0;
    virtual bool CheckIfLimitReachedForCurrency(VQ::PriceCurrency currency) const = 0;
    virtual bool CheckIfSaleIsGoingForCurrency(VQ::PriceCurrency currency) const = 0;
};

class IBankServiceController {
public:
    virtual ~IBankServiceController() = default;
    engine::Event<> OffersExpired;
};
