/*
 * Turns the purchase bonus into texts and a vehicle preview for the interface. UpdateElements is
 * the single step that does it: it reads the model and the profile and stores the results through
 * Set under the names of the registered properties.
 */
#include "game/economy/offers/BonusForPurchaseViewModel.h"

#include "game/app/EventId.h"
#include "game/economy/PriceLocalizationAgent.h"
#include "game/model/IProfile.h"
#include "game/ui/localization/Localizer.h"

ENGINE_MEMBERS(BonusForPurchaseViewModel, ViewModelBase) {
    members.Property("OwnsFreeVehicle", &BonusForPurchaseViewModel::OwnsFreeVehicle);
    members.Property("Vehicle", &BonusForPurchaseViewModel::Vehicle);
    members.Property("BonusObtainingDetailsString", &BonusForPurchaseViewModel::BonusObtainingDetailsString);
    members.Property("FreeFuelString", &BonusForPurchaseViewModel::FreeFuelString);
    members.Property("FuelBonusString", &BonusForPurchaseViewModel::FuelBonusString);
    members.Operation("OnReceiveFreeVehicleClick", &BonusForPurchaseViewModel::OnReceiveFreeVehicleClick);
    members.Source("model", &BonusForPurchaseViewModel::model);
    // The language is a trigger because the stored strings are already localized and would
    // otherwise stay in the old one.
    members.Step("UpdateElements", &BonusForPurchaseViewModel::UpdateElements)
        .OnAnyChange()
        .OnEvent({EventId::OnLanguageChange, EventId::AfterHangarInit});
}

void BonusForPurchaseViewModel::UpdateElements() {
    const BonusForPurchaseOptions& bonus = model->Options();
    Set(ownsFreeVehicle, model->IsFreeVehicleOwned(), "OwnsFreeVehicle");
    // The bonus is a total capacity, so the gain is its difference from the player's own: 12
    // against 10 gives "+2", 10 against 12 gives an empty text. The 64-bit type keeps the
    // subtraction from overflowing.
    const std::int64_t extraFuel = std::int64_t{bonus.FuelBonusValue} - profile.MaxFuel();
    Set(freeFuel, extraFuel > 0 ? engine::Format("+{0}", extraFuel) : "", "FreeFuelString");
    Set(fuelBonus, Localizer::GetText("lbl2FreeFuel", bonus.FuelBonusValue), "FuelBonusString");
    // The price in the text is looked up by product id, so this needs a product to have been
    // found.
    if (const std::string& cheapest = model->MinPurchaseCostItem(); !cheapest.empty())
        Set(details, Localizer::GetText("lblFreeVehicleDetails", prices.GetLocalizedString(cheapest)),
            "BonusObtainingDetailsString");
    vehicle.Show(bonus.VehicleBonusId, bonus.CamouflageBonusId, bonus.DecalBonusId);
}
