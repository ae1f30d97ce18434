/*
 * Feeds the VIP page and its product cells through bound properties. UpdateVipStoreItems has the
 * factory make a cell for each active VIP product, and a cell takes its texts from VipDuration and
 * its price from PriceLocalizationAgent. A promoted ID from the coordinator is stored and passed
 * on to the cells, while timer events refresh the time left from VIPManager. Opening and closing
 * the page switches the observed flag and rereads the VIP status.
 */
#include "game/economy/vip/VipStoreViewModel.h"

#include <algorithm>

#include "engine/services/Container.h"
#include "game/app/VequorTimer.h"
#include "game/economy/PriceLocalizationAgent.h"
#include "game/economy/bank/Products.h"
#include "game/economy/vip/VIPManager.h"
#include "game/model/IProfile.h"
#include "game/ports/IBankModel.h"
#include "game/ports/IBankServiceCoordinator.h"
#include "game/ui/localization/Localizer.h"

// The calls of Set below pass the same names as strings, so a property must be renamed in both
// places.
ENGINE_MEMBERS(VipStoreItemViewModel, StoreItemViewModel) {
    members.Property("MainImage", &VipStoreItemViewModel::MainImage);
    members.Property("LocalizedPriceString", &VipStoreItemViewModel::LocalizedPriceString);
    members.Property("FreeTrialTime", &VipStoreItemViewModel::FreeTrialTime);
    members.Property("ExpirationTimeString", &VipStoreItemViewModel::ExpirationTimeString);
    members.Property("OldVipDurationString", &VipStoreItemViewModel::OldVipDurationString);
}

ENGINE_MEMBERS(VipStoreViewModel, ViewModelBase) {
    members.Property("VipStoreItems", &VipStoreViewModel::VipStoreItems);
    members.Property("PromotedItem", &VipStoreViewModel::PromotedItem);
    members.Property("ExpirationTime", &VipStoreViewModel::ExpirationTime);
    members.Property("IsPlayerVip", &VipStoreViewModel::IsPlayerVip);
    members.Property("IsVipStoreObserved", &VipStoreViewModel::IsVipStoreObserved);
    members.Property("IsPlayerVipOrStoreObserved", &VipStoreViewModel::IsPlayerVipOrStoreObserved);
    members.Operation("UpdateVipStoreItems", &VipStoreViewModel::UpdateVipStoreItems);
    members.Operation("StartObserveVipStore", &VipStoreViewModel::StartObserveVipStore);
    members.Operation("StopObserveVipStore", &VipStoreViewModel::StopObserveVipStore);
    members.Step("UpdateVipTimer", &VipStoreViewModel::UpdateVipTimer)
        .OnEvent({EventId::TimerTick, EventId::AfterHangarInit});
}

// --- A product

VipStoreItemViewModel::VipStoreItemViewModel(Product shown, int sortPriority, IBankModel& bankModel,
                                             Bank::BankProfileDataModel& limits,
                                             IBankServiceCoordinator& coordinator, IProfile& profile,
                                             PriceLocalizationAgent& prices)
    : StoreItemViewModel(std::move(shown), sortPriority, coordinator),
      bankModel(bankModel),
      limits(limits),
      profile(profile),
      localizedPrice(prices.GetLocalizedString(product->ID)) {
    // The price above is looked up through the base class's product, as shown has been moved from
    // by then. It is read once; UpdateElements doesn't refresh it.
    UpdateElements();
}

void VipStoreItemViewModel::UpdateElements() {
    const VipDuration now(*product, bankModel, limits, profile);
    Set(duration, now.text, "ExpirationTimeString");
    Set(oldDuration, now.oldText, "OldVipDurationString");
    // Runs this method again when the offers end. With no time left endsWithOffers is false, so
    // the regular or renewal text returns and no new subscription is made.
    if (now.endsWithOffers)
        VequorTimer::Subscribe(bankModel.OffersEndTime(), {this, &VipStoreItemViewModel::UpdateElements});
}

SpriteEntity VipStoreItemViewModel::MainImage() const {
    return {AtlasId::Bank, Bank::VipSpriteName(*product)};
}

// --- The page

VipStoreViewModel::VipStoreViewModel(IBankModel& bankModel, IBankServiceCoordinator& coordinator,
                                     VipStoreItemViewModel::Factory& itemFactory, IProfile& profile,
                                     VIPManager& vipManager)
    : bankModel(bankModel), itemFactory(itemFactory), profile(profile), vipManager(vipManager) {
    coordinator.OnItemPromoted.Add(this, &VipStoreViewModel::ItemPromoting);
    SetObserved(false);
}

void VipStoreViewModel::UpdateVipStoreItems() {
    items.Clear();
    auto products = Bank::ActiveProducts(bankModel, ProductType::Vip);
    // Products of equal length keep the order in which ActiveProducts gave them.
    std::ranges::stable_sort(products, std::greater(), &VequorProduct::VIPSeconds);
    for (const auto& product : products)
        items.Add(itemFactory.Create(product, Bank::kDefaultSortPriority));
    // The new cells don't know the promoted ID, which may have arrived before they were made.
    MarkPromotedItem();
}

void VipStoreViewModel::ItemPromoting(const VequorProduct& product) {
    // Stored for cells that are made later; MarkPromotedItem tells the present ones.
    Set(promotedItem, product.ID, "PromotedItem");
    MarkPromotedItem();
}

void VipStoreViewModel::MarkPromotedItem() {
    // Every cell gets the ID, not just the matching one, so that a cell promoted earlier learns of
    // the change too.
    for (const auto& item : items)
        item->SetPromotedItem(promotedItem);
}

void VipStoreViewModel::SetObserved(bool observed) {
    Set(isObserved, observed, "IsVipStoreObserved");
    Set(isPlayerVip, profile.IsPlayerVIP(), "IsPlayerVip");
    // Comes last, as it is worked out from the two values set above.
    Set(isPlayerVipOrObserved, isObserved || isPlayerVip, "IsPlayerVipOrStoreObserved");
}

void VipStoreViewModel::UpdateVipTimer() {
    // The seconds decide, not the string: VIPManager leaves its last ExpirationString in place
    // when the time runs out.
    const bool isRunning = vipManager.ExpirationTime() > 0;
    Set(expirationTime, isRunning ? Localizer::GetText("lblVipTimer", vipManager.ExpirationString()) : "",
        "ExpirationTime");
}
