/*
 * Holds the display state of the purchase bonus between updates. The getters only return what
 * UpdateElements stored last, and a click goes straight to the controller. The objects passed to
 * the constructor are not owned and must outlive this one.
 */
#pragma once

#include "game/economy/offers/BonusForPurchase.h"
#include "game/economy/rewards/PaintedVehicleViewModel.h"

class PriceLocalizationAgent;

class BonusForPurchaseViewModel : public ViewModelBase {
    ENGINE_CLASS(BonusForPurchaseViewModel)
public:
    BonusForPurchaseViewModel(BonusForPurchaseModel& model, BonusForPurchaseController& controller,
                              IProfile& profile, PriceLocalizationAgent& prices)
        : model(&model), controller(controller), profile(profile), prices(prices) {}

    bool OwnsFreeVehicle() const { return ownsFreeVehicle; }
    const PaintedVehicleViewModel& Vehicle() const { return vehicle; }
    /// Names the cheapest purchase that brings the bonus.
    const std::string& BonusObtainingDetailsString() const { return details; }
    /// "+2"; empty when the player's tank is that large already.
    const std::string& FreeFuelString() const { return freeFuel; }
    const std::string& FuelBonusString() const { return fuelBonus; }

    void OnReceiveFreeVehicleClick() { controller.OnReceiveFreeVehicleClick(); }

private:
    void UpdateElements();

    // A pointer, unlike its neighbours, because it is registered as a source through a pointer to
    // member, which C++ doesn't allow for references.
    BonusForPurchaseModel* model;
    BonusForPurchaseController& controller;
    IProfile& profile;
    PriceLocalizationAgent& prices;
    PaintedVehicleViewModel vehicle;
    bool ownsFreeVehicle = false;
    std::string details, freeFuel, fuelBonus;
};
