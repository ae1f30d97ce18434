#include "game/economy/kits/KitInfoPage.h"

#include "engine/base/Log.h"
#include "game/economy/PriceLocalizationAgent.h"
#include "game/economy/PriceRenderer.h"
#include "game/economy/bank/Products.h"
#include "game/model/GameData.h"
#include "game/model/catalogue/BodykitData.h"
#include "game/ui/localization/Localizer.h"

using BankKits::Content;

ENGINE_MEMBERS(KitInfoPage, engine::Component) {
    members.Required("lblTitle", &KitInfoPage::lblTitle);
    members.Required("lblHeader", &KitInfoPage::lblHeader);
    members.Field("priceLabels", &KitInfoPage::priceLabels);
    members.Service(&KitInfoPage::priceLocalizationAgent);
}

ENGINE_MEMBERS(NewbieVIPKitInfoPage, KitInfoPage) {}

ENGINE_MEMBERS(CurrencyKitInfoPage, KitInfoPage) {
    members.Required("award", &CurrencyKitInfoPage::award);
    members.Required("lblCurrencyKitDetails1", &CurrencyKitInfoPage::lblCurrencyKitDetails1);
    members.Required("lblCurrencyKitDetails2", &CurrencyKitInfoPage::lblCurrencyKitDetails2);
    members.Service(&CurrencyKitInfoPage::bankModel);
}

ENGINE_MEMBERS(VehicleKitInfoPage::Row) {
    members.Required("text", &Row::text);
    members.Field("time", &Row::time);
    members.Required("picture", &Row::picture);
    members.Required("atlas", &Row::atlas);
}

ENGINE_MEMBERS(VehicleKitInfoPage, KitInfoPage) {
    members.Required("vehicle", &VehicleKitInfoPage::vehicle);
    members.Required("pattern", &VehicleKitInfoPage::pattern);
    members.Required("decal", &VehicleKitInfoPage::decal);
}

void ShowPicture(engine::UIImage& image, const engine::SpriteAtlas& atlas, std::optional<int> id) {
    if (const auto sprite = id ? atlas.Find(engine::Format("{0:00}", *id)) : nullptr) image.SetSprite(sprite);
}

void KitInfoPage::SetKit(std::shared_ptr<BankKits::KitData> shown) {
    kit = std::move(shown);
    UpdateElements();
}

void KitInfoPage::ShowHeader(std::string_view key) {
    const std::string price = priceLocalizationAgent->GetLocalizedString(kit->ID());
    for (const auto& label : priceLabels)
        label->SetText(price);
    lblHeader->SetText(Localizer::GetText(key, price));
    lblTitle->SetText(Localizer::GetText(kit->KitEntity));
}

void NewbieVIPKitInfoPage::UpdateElements() {
    if (dynamic_cast<const BankKits::VIPKit*>(kit.get())) ShowHeader("lblOneTimeOfferVIP30DaysDetails");
}

void CurrencyKitInfoPage::UpdateElements() {
    const auto* money = dynamic_cast<const BankKits::CurrencyKit*>(kit.get());
    const auto product = money ? bankModel->FindProduct(money->ID()) : nullptr;
    if (!product) return;
    ShowHeader("lblCurrencyKitHeader");
    award->SetPrice({money->DisplayedAmount, money->Currency});
    const bool isGold = money->Currency == VQ::PriceCurrency::Gold;
    lblCurrencyKitDetails1->SetText(Localizer::GetText(
        isGold ? "lblGoldKitDetails_1" : "lblSilverKitDetails_1", Bank::AmountOf(*product).Value));
    lblCurrencyKitDetails2->SetText(
        Localizer::GetText(isGold ? "lblGoldKitDetails_2" : "lblSilverKitDetails_2", money->DailyReward));
}

template <class Catalogue>
void VehicleKitInfoPage::ShowPaint(const Row& row, std::optional<int> id, const Catalogue& catalogue,
                                   std::string_view what) {
    row.text->GetObject().Parent()->SetActive(id.has_value());
    if (!id) return;
    const auto* paint = catalogue.Find(*id);
    if (!paint) return engine::LogError("Can't show vehicle_kit's {0}!", what);
    row.text->SetText((*paint)->GetBonusesText());
    if (row.time) row.time->SetText((*paint)->FullLifetimeString());
    ShowPicture(*row.picture, *row.atlas, id);
}

void VehicleKitInfoPage::UpdateElements() {
    const auto* vehicleKit = dynamic_cast<const BankKits::VehicleKit*>(kit.get());
    if (!vehicleKit) return;
    ShowHeader("lblVehicleKitHeader");
    const auto vehicleId = vehicleKit->Find(Content::Vehicle);
    const auto* record = vehicleId ? GameData::vehicleInfos.Find(*vehicleId) : nullptr;
    vehicle.text->GetObject().Parent()->SetActive(record != nullptr);
    if (record) vehicle.text->SetText((*record)->vehicleName);
    ShowPicture(*vehicle.picture, *vehicle.atlas, vehicleId);
    ShowPaint(pattern, vehicleKit->Find(Content::Pattern), GameData::patternInfos, "camo");
    ShowPaint(decal, vehicleKit->Find(Content::Decal), GameData::decalInfos, "decal");
}
