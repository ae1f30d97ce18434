/*
 * Feeds the server's data into the bank's models and leads the player to the bank. Options replace
 * the whole bank data, while a profile or its changes replace the offers, and after both the timer
 * for the offers' end is set anew. The Trigger methods check money, show the message and navigate,
 * by a category's own page if one was added. Dispose must run before the object goes away, since
 * the subscriptions point to it.
 */
#include "game/economy/bank/BankServiceController.h"

#include "engine/base/Log.h"
#include "game/app/VequorTimer.h"
#include "game/audio/voice/VoiceEventKey.h"
#include "game/economy/bank/BankServerDataParser.h"
#include "game/hangar/HangarController.h"
#include "game/model/GameData.h"
#include "game/ports/IHangarController.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/MessageBox.h"

namespace Bank {

BankServiceController::BankServiceController(BankModel& bankModel, BankProfileDataModel& bankProfileDataModel,
                                             IServerDataSource& serverDataSource, IProfile& profile,
                                             IMessageBox& messageBox)
    : bankModel(bankModel),
      bankProfileDataModel(bankProfileDataModel),
      serverData(serverDataSource),
      profile(profile),
      messageBox(messageBox) {
    serverData.OnOptions({this, &BankServiceController::ProcessServerData});
    serverData.OnProfile({this, &BankServiceController::ProcessProfileData});
    // Offers may also come with changes, but limits are read from a whole profile only: changes
    // that don't mention a limit would make it count as reached.
    serverData.OnProfileOrChanges({this, &BankServiceController::ProcessOffers});
}

void BankServiceController::Dispose() {
    serverData.Clear();
    VequorTimer::Unsubscribe({this, &BankServiceController::OnOffersExpired});
    subscriptions.Clear();
}

// --- The server's data

void BankServiceController::ProcessServerData(engine::Value& options) {
    bankModel.InitializeParameters(BankServerDataParser::ParseData(options));
    WaitForOffersEnd();
    // Subscribed only now, so that this doesn't start InitializeBank before the bank has its data.
    subscriptions.Add(EventId::AfterHangarInit, {this, &BankServiceController::InitializeBank});
}

void BankServiceController::ProcessOffers(engine::Value& profileData) {
    // Data without this group says nothing about offers. Going on would clear the present ones.
    if (!profileData.Has("DiscountOfferItems")) return;
    bankModel.InitializeParameters(BankServerDataParser::WithOffers(bankModel.Data(), profileData));
    WaitForOffersEnd();
}

// Drops the former timer first, because the end time may have moved. Offers that are already over
// get no new one.
void BankServiceController::WaitForOffersEnd() {
    VequorTimer::Unsubscribe({this, &BankServiceController::OnOffersExpired});
    if (CheckIfSpecialOfferIsActive())
        VequorTimer::Subscribe(bankModel.OffersEndTime(), {this, &BankServiceController::OnOffersExpired});
}

void BankServiceController::ProcessProfileData(engine::Value& profileData) {
    bankProfileDataModel.SetLimitsReached(BankServerDataParser::ParseProfileData(profileData));
}

void BankServiceController::InitializeBank(EventId, EventInfo*) {
    // Sent before the promotion, so that listeners hear of the bank before it may be opened.
    Dispatcher::Send(EventId::BankInitialized, EventInfo_SimpleEvent());
    PromoteKitsIfNeeded();
}

void BankServiceController::PromoteKitsIfNeeded() {
    if (!IHangarController::FirstEnter) return;
    // Compares first and counts afterwards. Starting from 0 with a setting of 3, the calls at 0, 1
    // and 2 return and the fourth promotes the kits and starts over. A setting of 0 promotes them
    // at each call that gets this far.
    if (counterForShowingNewbieKitsAfterBattle++ < bankModel.BattlesCountToShowKits()) return;
    counterForShowingNewbieKitsAfterBattle = 0;
    TriggerPromoteStoreCategory(ProductType::Kit);
}

// --- Money

void BankServiceController::TriggerMoneyAvailabilityActions(const VQ::Price& price,
                                                            Action onEnoughMoneyCallback,
                                                            Action notEnoughMoneyCallback) {
    // While a save is under way neither callback runs, so a caller can't count on getting an
    // answer.
    if (HangarController::Instance && HangarController::Instance->isWaitingForSaving) return;
    if (!CheckIfEnoughMoney(price))
        TriggerNotEnoughMoney(price, std::move(notEnoughMoneyCallback));
    else if (onEnoughMoneyCallback)
        onEnoughMoneyCallback();
}

void BankServiceController::TriggerNotEnoughMoney(const VQ::Price& price, Action onNotEnoughMoney) {
    messageBox.Show(MessageBox::Type::Info, Localizer::GetText("lblNotEnoughFunds"),
                    [this, price, onNotEnoughMoney](MessageBox::Answer) {
                        if (onNotEnoughMoney) onNotEnoughMoney();
                        OnNotEnoughMoney(price);
                        OnNavigateToBank();
                    });
    // Sent outside of the callback, so the voice doesn't depend on the answer.
    Dispatcher::Send(EventId::VoiceRequired, VoiceEvent{VoiceEventKey::NotEnoughMoney});
}

bool BankServiceController::CheckIfSpecialOfferIsActive() const {
    // The end itself no longer counts: with an end of 1000, offers run at 999.5 and are over at
    // 1000.
    return GameData::CorrectedCurrentTimeStamp() < static_cast<double>(bankModel.OffersEndTime());
}
bool BankServiceController::CheckIfLimitReachedForCurrency(VQ::PriceCurrency currency) const {
    // Any currency but gold is answered with the silver limit.
    return currency == VQ::PriceCurrency::Gold ? bankProfileDataModel.IsGoldDiscountLimitReached()
                                               : bankProfileDataModel.IsSilverDiscountLimitReached();
}
bool BankServiceController::CheckIfSaleIsGoingForCurrency(VQ::PriceCurrency currency) const {
    return bankModel.HasOfferIn(currency);
}

// --- Navigation

void BankServiceController::TriggerPromoteItem(std::string_view productName) {
    const auto product = bankModel.FindProduct(productName);
    // An unknown name is logged and the player stays where he is.
    if (!product) return engine::LogError("The bank has no product {0}", productName);
    TriggerPromoteItem(*product);
}

void BankServiceController::TriggerPromoteItem(const VequorProduct& product) {
    // The category is opened before the item is announced, so that navigation has been triggered
    // when the listeners look for the product.
    TriggerPromoteStoreCategory(product.Type);
    OnItemPromoted(product);
}

void BankServiceController::TriggerPromoteStoreCategory(ProductType productType) {
    const auto ownPage = bankNavigationOverrides.find(productType);
    // A page of its own replaces just the navigation. OnStoreCategoryPromoted is fired in both
    // cases.
    if (ownPage != bankNavigationOverrides.end())
        ownPage->second();
    else
        OnNavigateToBank();
    OnStoreCategoryPromoted(productType);
}

void BankServiceController::AddBankNavigationOverride(ProductType productType,
                                                      engine::Delegate<void()> navigationOverride) {
    // emplace doesn't overwrite, so the first page of a category stays in force and a second one
    // throws.
    if (!bankNavigationOverrides.emplace(productType, navigationOverride).second)
        throw engine::Error(
            engine::Format("the bank's category {0} has a page of its own already", productType));
}

}  // namespace Bank
