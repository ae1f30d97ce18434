/*
 * Gathers the offers of a sale into one page. The profile decides whether the page is shown;
 * enabling it starts the inherited countdown and fills the lists, and a profile load or a settings
 * change fills them again. Filling first empties all lists and then lets a routine add one kind
 * per frame. Bank packs, VIP time and consumable kits become view models in observable lists,
 * whereas vehicles, decals and camouflages become OfferItem cards in the container.
 */
#include "game/economy/offers/SpecialOffersPage.h"

#include "engine/services/Container.h"
#include "game/economy/bank/BankModel.h"
#include "game/economy/bank/Products.h"
#include "game/hangar/consumables/ConsumableKitsInfoViewModel.h"
#include "game/hangar/consumables/IConsumableKitsController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/BodykitData.h"
#include "game/ports/IConsumableKitsModel.h"

namespace {

// SetupShopOffers picks between these overloads by the record type of its catalogue.
bool IsOffered(const BodykitData& kit) {
    return kit.HasActiveDiscount();
}
bool IsOffered(const VehicleInfo& vehicle) {
    return vehicle.HasActiveDiscount() && !vehicle.IsPurchased() &&
           vehicle.Id() != GameData::CurGameFreeVehicleId();
}

}  // namespace

ENGINE_MEMBERS(SpecialOffersPage, SpecialOffer) {
    members.Required("vehicleOfferTemplate", &SpecialOffersPage::vehicleOfferTemplate);
    members.Required("decalOfferTemplate", &SpecialOffersPage::decalOfferTemplate);
    members.Required("patternOfferTemplate", &SpecialOffersPage::patternOfferTemplate);
    members.Required("container", &SpecialOffersPage::container);
    members.Property("ListOfCurrencyOffers", &SpecialOffersPage::ListOfCurrencyOffers);
    members.Property("ListOfVipOffers", &SpecialOffersPage::ListOfVipOffers);
    members.Property("ListOfConsumableOffers", &SpecialOffersPage::ListOfConsumableOffers);
    members.Service(&SpecialOffersPage::kitsModel);
    members.Service(&SpecialOffersPage::kitsController);
    members.Service(&SpecialOffersPage::profile);
    members.Service(&SpecialOffersPage::helper);
    members.Service(&SpecialOffersPage::limits);
    members.Service(&SpecialOffersPage::currencyItemFactory);
    members.Service(&SpecialOffersPage::vipItemFactory);
    members.Service(&SpecialOffersPage::instantiator);
}

void SpecialOffersPage::OnCreate() {
    profileChanges.Add(EventId::ProfileInfoLoadedFromServer, {this, &SpecialOffersPage::ShowDuringSale});
    ShowDuringSale();
}

void SpecialOffersPage::ShowDuringSale(EventId, EventInfo*) {
    GetObject().SetActive(profile->IsSaleGoing());
}

void SpecialOffersPage::OffersEndTimeHandler() {
    GetObject().SetActive(false);
}

void SpecialOffersPage::OnEnable() {
    SpecialOffer::OnEnable();
    // The base call may already have hidden the page through OffersEndTimeHandler.
    if (!IsRunning()) return;  // the sale is over
    CreateOrUpdateItems();
    for (const EventId id : {EventId::ProfileInfoLoadedFromServer, EventId::SettingsSubmited})
        refills.Add(id, {this, &SpecialOffersPage::CreateOrUpdateItems});
}

void SpecialOffersPage::OnDisable() {
    SpecialOffer::OnDisable();
    refills.Clear();
}

void SpecialOffersPage::CreateOrUpdateItems(EventId, EventInfo*) {
    // The exchange empties the member before the loop, so whatever OnItemRemoved triggers no
    // longer finds the old cards there.
    for (const auto& item : std::exchange(itemsContainer, {})) {
        if (!item) continue;
        OnItemRemoved(*item);
        item->GetObject().Destroy();
    }
    currencyOffers.Clear();
    vipOffers.Clear();
    consumableOffers.Clear();
    // A refill may come while an earlier one is still adding items. Unless that routine stops,
    // both would add their offers and the list would show duplicates.
    StopAllRoutines();
    StartRoutine(CreateOrUpdateItemsRoutine());
}

engine::Routine SpecialOffersPage::CreateOrUpdateItemsRoutine() {
    co_await engine::NextFrame();  // the scroll list listens from its start
    // Each kind counts up from its own hundred: three packs get 100, 101 and 102, and VIP time
    // starts at 200. More than 100 offers of one kind would run into the next range.
    SetupBankOffers(100);
    co_await engine::NextFrame();
    SetupVIPOffers(200);
    co_await engine::NextFrame();
    SetupShopOffers(300, GameData::vehicleInfos, vehicleOfferTemplate);
    co_await engine::NextFrame();
    SetupShopOffers(400, GameData::decalInfos, decalOfferTemplate);
    co_await engine::NextFrame();
    SetupShopOffers(500, GameData::patternInfos, patternOfferTemplate);
    co_await engine::NextFrame();
    SetupConsumableKitsOffers(600);
}

void SpecialOffersPage::SetupConsumableKitsOffers(int priority) {
    for (const auto& [id, kit] : kitsModel->InfoModels()) {
        if (!kit->HasActiveDiscount()) continue;
        const auto card = std::make_shared<ConsumableKitsInfoViewModel>(kit, *kitsController, priority++);
        card->Initialize();
        consumableOffers.Add(card);
    }
}

void SpecialOffersPage::SetupBankOffers(int priority) {
    int index = 0;
    for (const auto& [id, offer] : bankModel->BankOffers()) {
        const auto product = bankModel->FindProduct(id);
        if (product && product->IsActive &&
            !helper->CheckIfLimitReachedForCurrency(Bank::AmountOf(*product).Currency))
            currencyOffers.Add(currencyItemFactory->Create(product, offer, index++, priority++));
    }
}

void SpecialOffersPage::SetupVIPOffers(int priority) {
    // One limit covers all VIP offers, so it is checked before the loop.
    if (limits->IsVipDiscountLimitReached()) return;
    for (const VIPOffer& offer : bankModel->VipOffers()) {
        const auto product = bankModel->FindProduct(offer.ID);
        if (product && product->IsActive) vipOffers.Add(vipItemFactory->Create(product, priority++));
    }
}

template <class Catalogue>
void SpecialOffersPage::SetupShopOffers(int priority, const Catalogue& catalogue,
                                        const ItemTemplate& itemTemplate) {
    for (const auto& [id, record] : catalogue) {
        if (!IsOffered(*record)) continue;
        OfferItem& item = instantiator->Create(itemTemplate, container.Get());
        // Initialize sets the sort priority, so it must come before OnItemAdded announces the
        // card.
        item.Initialize(record, priority++);
        itemsContainer.emplace_back(item);
        OnItemAdded(item);
    }
}
