/*
 * Declares the view models of the VIP page and of its product cells. The page holds the list of
 * cells and makes them through the cell's Factory. Texts and flags that can change are kept as
 * members and returned as they are, so an update method has to run before a getter shows anything
 * new. Both classes hold their services by reference, so these must outlive them.
 */
#pragma once

#include "engine/base/Observable.h"
#include "engine/services/Factory.h"
#include "game/economy/bank/StoreItemViewModel.h"
#include "game/economy/vip/VipDuration.h"
#include "game/ui/binding/SpriteEntity.h"

class PriceLocalizationAgent;
class VIPManager;

/// A VIP product's cell.
class VipStoreItemViewModel : public StoreItemViewModel {
    ENGINE_CLASS(VipStoreItemViewModel)
public:
    /// Takes the product and the sort priority.
    using Factory = engine::Factory<VipStoreItemViewModel, Product, int>;

    // The factory's caller gives the first two arguments; prices is used during construction and
    // isn't kept.
    VipStoreItemViewModel(Product product, int sortPriority, IBankModel& bankModel,
                          Bank::BankProfileDataModel& limits, IBankServiceCoordinator& coordinator,
                          IProfile& profile, PriceLocalizationAgent& prices);

    SpriteEntity MainImage() const;
    const std::string& LocalizedPriceString() const { return localizedPrice; }
    // Tells whether there is a trial, not how long it lasts.
    bool FreeTrialTime() const { return product->TrialInSeconds > 0; }
    // How long the product lasts, not a time that is running out.
    const std::string& ExpirationTimeString() const { return duration; }
    // Empty unless an offer or a renewal changes the duration.
    const std::string& OldVipDurationString() const { return oldDuration; }

private:
    void UpdateElements();

    IBankModel& bankModel;
    Bank::BankProfileDataModel& limits;
    IProfile& profile;
    std::string localizedPrice, duration, oldDuration;
};

/// The VIP page: the time that is left, and the products, the longest first.
class VipStoreViewModel : public ViewModelBase {
    ENGINE_CLASS(VipStoreViewModel)
public:
    using Items = engine::ObservableList<std::shared_ptr<VipStoreItemViewModel>>;

    VipStoreViewModel(IBankModel& bankModel, IBankServiceCoordinator& coordinator,
                      VipStoreItemViewModel::Factory& itemFactory, IProfile& profile, VIPManager& vipManager);

    const Items& VipStoreItems() const { return items; }
    // A product ID, empty until the coordinator promotes one.
    const std::string& PromotedItem() const { return promotedItem; }
    /// Empty for somebody who is no VIP.
    const std::string& ExpirationTime() const { return expirationTime; }
    bool IsPlayerVip() const { return isPlayerVip; }
    bool IsVipStoreObserved() const { return isObserved; }
    bool IsPlayerVipOrStoreObserved() const { return isPlayerVipOrObserved; }

    // --- For the page's opening and closing
    void UpdateVipStoreItems();
    // Like StopObserveVipStore, this also rereads the player's VIP status through SetObserved.
    void StartObserveVipStore() { SetObserved(true); }
    void StopObserveVipStore() { SetObserved(false); }

private:
    void SetObserved(bool observed);
    void UpdateVipTimer();
    void ItemPromoting(const VequorProduct& product);
    void MarkPromotedItem();

    IBankModel& bankModel;
    VipStoreItemViewModel::Factory& itemFactory;
    IProfile& profile;
    VIPManager& vipManager;
    Items items;
    std::string promotedItem, expirationTime;
    bool isPlayerVip = false, isObserved = false, isPlayerVipOrObserved = false;
};
