/*
 * Builds the bank's kit cards and keeps their texts current. UpdateKitItems walks the model's
 * kits, has CreateCard choose a card class for each, initializes the cards, sorts them and refills
 * the bound list. A card keeps its own kit and product and fills its texts in Initializing. Later,
 * events repeat parts of that: the localized texts on a language change, the remaining time on a
 * timer tick.
 */
#include "game/economy/kits/BankKitsViewModel.h"

#include <algorithm>

#include "engine/base/Culture.h"
#include "engine/interface/Font.h"
#include "game/app/EventId.h"
#include "game/economy/PriceLocalizationAgent.h"
#include "game/economy/bank/Products.h"
#include "game/model/GameData.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/Countdown.h"

ENGINE_MEMBERS(BankBaseKitViewModel, ViewModelBase) {
    members.Property("OrderPriority", &BankBaseKitViewModel::OrderPriority);
    members.Property("KitHeaderString", &BankBaseKitViewModel::KitHeaderString);
    members.Property("DescriptionString", &BankBaseKitViewModel::DescriptionString);
    members.Property("KitPriceForRealString", &BankBaseKitViewModel::KitPriceForRealString);
    members.Property("TimeRemainsString", &BankBaseKitViewModel::TimeRemainsString);
    // Registered once for all card classes: a pointer to a virtual member function calls the
    // override of the actual card.
    members.Step("UpdateElements", &BankBaseKitViewModel::UpdateElements)
        .OnEvent({EventId::OnLanguageChange});
    members.Step("UpdateTimeRemainsString", &BankBaseKitViewModel::UpdateTimeRemainsString)
        .OnEvent({EventId::TimerTick});
}

ENGINE_MEMBERS(BankVipKitViewModel, BankBaseKitViewModel) {}

ENGINE_MEMBERS(BankCurrencyKitViewModel, BankBaseKitViewModel) {
    members.Property("TotalAmountPrice", &BankCurrencyKitViewModel::TotalAmountPrice);
    members.Property("KitSpriteEntity", &BankCurrencyKitViewModel::KitSpriteEntity);
    members.Property("ImmediateRewardString", &BankCurrencyKitViewModel::ImmediateRewardString);
    members.Property("DailyRewardString", &BankCurrencyKitViewModel::DailyRewardString);
}

ENGINE_MEMBERS(BankVehicleKitViewModel, BankBaseKitViewModel) {
    members.Property("Vehicle", &BankVehicleKitViewModel::Vehicle);
}

ENGINE_MEMBERS(BankKitsViewModel, ViewModelBase) {
    members.Property("Kits", &BankKitsViewModel::Kits);
    members.Property("AnyKitAvailable", &BankKitsViewModel::AnyKitAvailable);
    members.Source("model", &BankKitsViewModel::model);
    members.Step("UpdateKitItems", &BankKitsViewModel::UpdateKitItems)
        .OnAnyChange()
        .OnEvent({EventId::AfterHangarInit});
}

// --- The cards

void BankBaseKitViewModel::Initializing() {
    UpdateElements();
    UpdateTimeRemainsString();
}

// Newbie kits take 0 to 2 and Pro kits 3 to 5: a Newbie vehicle kit gets 2, a Pro currency kit 1 +
// 3 = 4. kKitTypes must not be smaller than the number of KitType values, or the two ranges would
// overlap.
int BankBaseKitViewModel::OrderPriority() const {
    constexpr int kKitTypes = 3;
    return static_cast<int>(kit.KitType) + (kit.KitLevel == Bank::KitLevel::Pro ? kKitTypes : 0);
}

void BankBaseKitViewModel::UpdateStringElements(std::string_view descriptionKey) {
    Set(description, engine::TextCulture().Upper(Localizer::GetText(descriptionKey, price)),
        "DescriptionString");
    // The profile's key for the kit, such as vequor.gold_kit, doubles as the text key of the
    // header.
    Set(header, engine::TextCulture().Upper(Localizer::GetText(kit.KitName)), "KitHeaderString");
}

void BankBaseKitViewModel::UpdateTimeRemainsString() {
    Set(timeRemains, CountdownText(kit.AvailableTo), "TimeRemainsString");
}

VQ::Price BankCurrencyKitViewModel::TotalAmountPrice() const {
    // The amount is the kit's displayed total, while the currency comes from the product.
    return {kit.TotalAmount, Bank::AmountOf(*product).Currency};
}

// Two sources feed these texts: the amount given at once comes from the product, the daily part
// from the kit. A currency other than gold takes the silver texts.
void BankCurrencyKitViewModel::UpdateElements() {
    UpdateStringElements("lblCurrencyKitHeader");
    const VQ::Price atOnce = Bank::AmountOf(*product);
    const bool isGold = atOnce.Currency == VQ::PriceCurrency::Gold;
    const auto text = [](std::string_view key, int amount) {
        return Localizer::GetText(key, GameData::GetCultureSpecificFormatOfNumber(amount));
    };
    Set(immediateReward, text(isGold ? "lblGoldKitDetails_1" : "lblSilverKitDetails_1", atOnce.Value),
        "ImmediateRewardString");
    Set(dailyReward, text(isGold ? "lblGoldKitDetails_2" : "lblSilverKitDetails_2", kit.DailyReward),
        "DailyRewardString");
}

void BankVehicleKitViewModel::UpdateElements() {
    UpdateStringElements("lblVehicleKitHeader");
    // The pattern goes before the decal here; all three ids are ints, so the compiler would not
    // notice a swap.
    vehicle.Show(kit.VehicleId, kit.PatternId, kit.DecalId);
}

// --- The list

std::shared_ptr<BankBaseKitViewModel> BankKitsViewModel::CreateCard(const Bank::BankKitModel& kit) const {
    const auto product = bankModel.FindProduct(kit.ItemId);
    if (!product) return nullptr;
    const std::string price = prices.GetLocalizedString(kit.ItemId);
    if (kit.KitType == Bank::KitType::Vip) return std::make_shared<BankVipKitViewModel>(kit, product, price);
    if (kit.KitType == Bank::KitType::Currency)
        return std::make_shared<BankCurrencyKitViewModel>(kit, product, price);
    return std::make_shared<BankVehicleKitViewModel>(kit, product, price);
}

void BankKitsViewModel::UpdateKitItems() {
    std::vector<std::shared_ptr<BankBaseKitViewModel>> created;
    for (const Bank::BankKitModel& kit : model->BankKitModels()) {
        const auto card = CreateCard(kit);
        if (!card) break;
        card->Initialize();
        created.push_back(card);
    }
    // Stable, so kits of equal priority keep the model's order: under Pro, vequor.vehicle_next_kit
    // and vequor.vehicle_after_next_kit both get 5.
    std::ranges::stable_sort(created, {}, &BankBaseKitViewModel::OrderPriority);
    cards.Clear();
    for (const auto& card : created)
        cards.Add(card);
    // Set last, so that whoever reacts to the flag finds the list already refilled.
    Set(anyKitAvailable, !created.empty(), "AnyKitAvailable");
}
