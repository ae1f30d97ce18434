/*
 * Fills the windows that describe a single kit. SetKit stores the kit and calls the virtual
 * UpdateElements, where each page casts the kit to the class it can show and leaves the window
 * alone if the cast fails, as it also does for a null kit. A matching page writes its prices
 * through ShowPrice and its details through the helper functions. The kit has to be stored first,
 * because ShowPrice and the pages read it from the member.
 */
#include "game/economy/kits/KitInfoPage.h"

#include "game/economy/PriceLocalizationAgent.h"
#include "game/economy/bank/Products.h"
#include "game/model/GameData.h"
#include "game/model/catalogue/BodykitData.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/PriceRenderer.h"

using namespace engine;

namespace {

// Switches the label's parent, so everything else in the same row appears or vanishes with it.
void ShowRow(const Label& labelInRow, bool shown) {
    labelInRow.GetObject().Parent()->SetActive(shown);
}

/// A sprite that the atlas lacks leaves the image as it is.
void ShowSprite(UIImage& image, const SpriteAtlas& atlas, std::string_view name) {
    if (const auto sprite = atlas.Find(name)) image.SetSprite(sprite);
}

void ShowBodykit(const BodykitData* bodykit, Label& stats, Label& time, UIImage& image,
                 const SpriteAtlas& atlas) {
    // The bodykit may be null; whether its row is visible is settled by the caller's ShowRow, not
    // here.
    if (!bodykit) return;
    stats.SetText(bodykit->GetBonusesText());
    time.SetText(bodykit->FullLifetimeString());
    ShowSprite(image, atlas, bodykit->IdString());
}

}  // namespace

ENGINE_MEMBERS(KitInfoPage, engine::Component) {
    members.Service(&KitInfoPage::priceLocalizationAgent);
}

ENGINE_MEMBERS(NewbieVIPKitInfoPage, KitInfoPage) {
    members.Required("lblOneTimeOfferVIP30DaysDetails",
                     &NewbieVIPKitInfoPage::lblOneTimeOfferVIP30DaysDetails);
    members.Field("vipKitPriceLabels", &NewbieVIPKitInfoPage::vipKitPriceLabels);
}

ENGINE_MEMBERS(CurrencyKitInfoPage, KitInfoPage) {
    members.Required("lblTitle", &CurrencyKitInfoPage::lblTitle);
    members.Required("lblCurrencyKitHeader", &CurrencyKitInfoPage::lblCurrencyKitHeader);
    members.Required("lblCurrencyKitDetails1", &CurrencyKitInfoPage::lblCurrencyKitDetails1);
    members.Required("lblCurrencyKitDetails2", &CurrencyKitInfoPage::lblCurrencyKitDetails2);
    members.Field("priceLabels", &CurrencyKitInfoPage::priceLabels);
    members.Required("award", &CurrencyKitInfoPage::award);
    members.Required("mainImage", &CurrencyKitInfoPage::mainImage);
    members.Required("spriteAtlas", &CurrencyKitInfoPage::spriteAtlas);
    members.Service(&CurrencyKitInfoPage::bankModel);
}

ENGINE_MEMBERS(VehicleKitInfoPage, KitInfoPage) {
    members.Field("vehicleKitPriceLabels", &VehicleKitInfoPage::vehicleKitPriceLabels);
    members.Required("lblVehicleKitHeader", &VehicleKitInfoPage::lblVehicleKitHeader);
    members.Required("detailsVehicle", &VehicleKitInfoPage::detailsVehicle);
    members.Required("patternStats", &VehicleKitInfoPage::patternStats);
    members.Required("patternTime", &VehicleKitInfoPage::patternTime);
    members.Required("patternSprite", &VehicleKitInfoPage::patternSprite);
    members.Required("patternAtlas", &VehicleKitInfoPage::patternAtlas);
    members.Required("decalStats", &VehicleKitInfoPage::decalStats);
    members.Required("decalTime", &VehicleKitInfoPage::decalTime);
    members.Required("decalSprite", &VehicleKitInfoPage::decalSprite);
    members.Required("decalAtlas", &VehicleKitInfoPage::decalAtlas);
}

ENGINE_MEMBERS(ProVehicleKitInfoPage, VehicleKitInfoPage) {
    members.Required("lblVehicleKitTitle", &ProVehicleKitInfoPage::lblVehicleKitTitle);
    members.Required("preview", &ProVehicleKitInfoPage::preview);
    members.Required("vehicleAtlas", &ProVehicleKitInfoPage::vehicleAtlas);
}

void KitInfoPage::SetKit(std::shared_ptr<BankKits::KitData> shown) {
    kit = std::move(shown);
    UpdateElements();
}

// Dereferences the stored kit, so the pages call it only after their cast has succeeded. The price
// is looked up by the kit's ID.
void KitInfoPage::ShowPrice(const std::vector<LabelHandle>& priceLabels, engine::Label& header,
                            std::string_view key) const {
    const std::string price = priceLocalizationAgent->GetLocalizedString(kit->ID());
    for (const auto& label : priceLabels)
        label->SetText(price);
    header.SetText(Localizer::GetText(key, price));
}

void NewbieVIPKitInfoPage::UpdateElements() {
    if (dynamic_cast<const BankKits::VIPKit*>(kit.get()))
        ShowPrice(vipKitPriceLabels, *lblOneTimeOfferVIP30DaysDetails, "lblOneTimeOfferVIP30DaysDetails");
}

void CurrencyKitInfoPage::UpdateElements() {
    const auto* money = dynamic_cast<const BankKits::CurrencyKit*>(kit.get());
    // FindProduct runs only for a currency kit. Either miss gives a null product and a return
    // before the first write, so the page does not mix two kits.
    const auto product = money ? bankModel->FindProduct(money->ID()) : nullptr;
    if (!product) return;
    lblTitle->SetText(Localizer::GetText(money->KitEntity));
    ShowPrice(priceLabels, *lblCurrencyKitHeader, "lblCurrencyKitHeader");
    award->SetPrice({money->DisplayedAmount, money->Currency});
    // Reads the price back from award, so SetPrice has to come first, or the picture would go by
    // the previous price.
    ShowSprite(*mainImage, *spriteAtlas, award->Price().GetBankSpriteByPriceRange());
    // Here the currency is the kit's own. The first details line takes its amount from the
    // product, the second the daily reward from the kit, and a currency other than gold gets the
    // silver texts.
    const bool isGold = money->Currency == VQ::PriceCurrency::Gold;
    const auto text = [](std::string_view key, int amount) {
        return Localizer::GetText(key, GameData::GetCultureSpecificFormatOfNumber(amount));
    };
    lblCurrencyKitDetails1->SetText(
        text(isGold ? "lblGoldKitDetails_1" : "lblSilverKitDetails_1", Bank::AmountOf(*product).Value));
    lblCurrencyKitDetails2->SetText(
        text(isGold ? "lblGoldKitDetails_2" : "lblSilverKitDetails_2", money->DailyReward));
}

void VehicleKitInfoPage::UpdateElements() {
    // Assigned before the check, so it turns null for a kit of another kind and does not keep
    // pointing at a kit that SetKit has replaced. ProVehicleKitInfoPage tests it after calling
    // this method.
    vehicleKit = dynamic_cast<const BankKits::VehicleKit*>(kit.get());
    if (!vehicleKit) return;
    ShowPrice(vehicleKitPriceLabels, *lblVehicleKitHeader, "lblVehicleKitHeader");

    const VehicleInfo* vehicle = vehicleKit->Vehicle();
    // This row depends on Vehicle() returning a record, the two below on the kit listing a pattern
    // or a decal.
    ShowRow(*detailsVehicle, vehicle != nullptr);
    if (vehicle) detailsVehicle->SetText(vehicle->vehicleName);
    ShowRow(*patternStats, vehicleKit->Find(BankKits::Content::Pattern).has_value());
    ShowBodykit(vehicleKit->Camouflage(), *patternStats, *patternTime, *patternSprite, *patternAtlas);
    ShowRow(*decalStats, vehicleKit->Find(BankKits::Content::Decal).has_value());
    ShowBodykit(vehicleKit->Decal(), *decalStats, *decalTime, *decalSprite, *decalAtlas);
}

void ProVehicleKitInfoPage::UpdateElements() {
    VehicleKitInfoPage::UpdateElements();
    if (!vehicleKit) return;
    lblVehicleKitTitle->SetText(Localizer::GetText(vehicleKit->KitEntity));
    // Tests that the kit names a vehicle, not that the id is nonzero, and does without the record
    // from Vehicle(). The format pads to two digits, so id 7 looks for the sprite 07.
    if (const auto id = vehicleKit->Find(BankKits::Content::Vehicle))
        ShowSprite(*preview, *vehicleAtlas, Format("{0:00}", *id));
}
