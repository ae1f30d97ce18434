#pragma once

#include "engine/content/Template.h"
#include "game/economy/bank/BankViewModel.h"
#include "game/economy/offers/OfferItem.h"
#include "game/economy/offers/SpecialOffer.h"
#include "game/economy/vip/VipStoreViewModel.h"

class IConsumableKitsController;
class IConsumableKitsModel;

/// Everything that is on sale, in one list: currency packs, VIP time, vehicles, decals, camouflages and consumable kits.
/// Each kind has a range of sort priorities, by which the scroll list orders the cells of all sources.
class SpecialOffersPage : public SpecialOffer, public IComparableItemsManager {
    ENGINE_CLASS(SpecialOffersPage)
public:
    const BankViewModel::Items& ListOfCurrencyOffers() const { return currencyOffers; }
    const VipStoreViewModel::Items& ListOfVipOffers() const { return vipOffers; }
    const auto& ListOfConsumableOffers() const { return consumableOffers; }

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OffersEndTimeHandler() override;

private:
    using ItemTemplate = engine::TemplateOf<OfferItem>;

    /// Hidden without a sale: the window behind it says so.
    void ShowDuringSale(EventId = EventId::Manual, EventInfo* = nullptr);
    void CreateOrUpdateItems(EventId = EventId::Manual, EventInfo* = nullptr);
    /// One kind in each frame.
    engine::Routine CreateOrUpdateItemsRoutine();
    void SetupBankOffers(int priority);
    void SetupVIPOffers(int priority);
    void SetupConsumableKitsOffers(int priority);
    template <class Catalogue>
    void SetupShopOffers(int priority, const Catalogue& catalogue, const ItemTemplate& itemTemplate);

    ItemTemplate vehicleOfferTemplate, decalOfferTemplate, patternOfferTemplate;
    engine::Handle<engine::SceneObject> container;
    std::vector<engine::Handle<OfferItem>> itemsContainer;
    BankViewModel::Items currencyOffers;
    VipStoreViewModel::Items vipOffers;
    engine::ObservableList<std::shared_ptr<ViewModelBase>> consumableOffers;

    IProfile* profile = nullptr;
    IBankServiceHelper* helper = nullptr;
    Bank::BankProfileDataModel* limits = nullptr;
    CurrencyBankItemViewModel::Factory* currencyItemFactory = nullptr;
    VipStoreItemViewModel::Factory* vipItemFactory = nullptr;
    IConsumableKitsModel* kitsModel = nullptr;
    IConsumableKitsController* kitsController = nullptr;
    engine::Container* instantiator = nullptr;
    Dispatcher::Subscriptions refills;
    Dispatcher::Subscriptions profileChanges;  // also while it is hidden
};
