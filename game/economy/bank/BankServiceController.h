/*
 * Puts one object behind the bank's three service interfaces and its purchase coordinator's role,
 * so that money checks, promotions and the handling of server data share the same profile and
 * models. Screens call the Trigger and Check methods, and listeners such as the bank's window
 * follow through events. The models, profile and message box are held by reference, so they must
 * outlive the controller.
 */
#pragma once

#include <map>

#include "engine/services/Lifecycle.h"
#include "game/app/Dispatcher.h"
#include "game/economy/ServerDataSubscriptions.h"
#include "game/ports/IBankServiceCoordinator.h"

class IMessageBox;
class IProfile;

namespace Bank {

class BankModel;
class BankProfileDataModel;

/// Lives as long as the application. It also fills the bank's models from the server's data, tells when the offers
/// end, and now and then opens the kits when the game starts.
class BankServiceController : public engine::Object,
                              public engine::Disposable,
                              public IBankServiceController,
                              public IBankServiceHelper,
                              public IBankServiceCoordinator {
public:
    BankServiceController(BankModel& bankModel, BankProfileDataModel& bankProfileDataModel,
                          IServerDataSource& serverDataSource, IProfile& profile, IMessageBox& messageBox);
    void Dispose() override;

    void TriggerMoneyAvailabilityActions(const VQ::Price& price, Action onEnoughMoneyCallback,
                                         Action notEnoughMoneyCallback = {}) override;
    void TriggerNotEnoughMoney(const VQ::Price& price, Action onNotEnoughMoney = {}) override;
    void TriggerPromoteItem(std::string_view productName) override;
    void TriggerPromoteItem(const VequorProduct& product) override;
    void TriggerPromoteStoreCategory(ProductType productType) override;
    // Raises the event directly: nothing here consults bankNavigationOverrides, so an override for
    // this type does not divert the call.
    void TriggerStoreCategory(ProductType productType) override { OnStoreCategoryPromoted(productType); }
    void AddBankNavigationOverride(ProductType productType,
                                   engine::Delegate<void()> navigationOverride) override;
    // Erasing a type that has no override does nothing, so a caller may remove one without knowing
    // whether it was added.
    void RemoveBankNavigationOverride(ProductType productType) override {
        bankNavigationOverrides.erase(productType);
    }

    bool CheckIfEnoughMoney(const VQ::Price& price) const override {
        return price.PlayerHasThisMoney(profile);
    }
    bool CheckIfSpecialOfferIsActive() const override;
    bool CheckIfLimitReachedForCurrency(VQ::PriceCurrency currency) const override;
    bool CheckIfSaleIsGoingForCurrency(VQ::PriceCurrency currency) const override;

private:
    void ProcessServerData(engine::Value& options);
    void ProcessProfileData(engine::Value& profileData);
    void ProcessOffers(engine::Value& profileData);
    void WaitForOffersEnd();
    void InitializeBank(EventId, EventInfo*);
    void PromoteKitsIfNeeded();
    // Passes the end of the offers on to listeners. Pack cells that subscribed go back to their
    // regular amounts through it.
    void OnOffersExpired() { OffersExpired(); }

    BankModel& bankModel;
    BankProfileDataModel& bankProfileDataModel;
    ServerDataSubscriptions serverData;
    IProfile& profile;
    IMessageBox& messageBox;
    // Keyed by product type, so a type has one override at a time.
    std::map<ProductType, engine::Delegate<void()>> bankNavigationOverrides;
    int counterForShowingNewbieKitsAfterBattle = 0;
    Dispatcher::Subscriptions subscriptions;
};

}  // namespace Bank
