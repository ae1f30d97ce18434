/*
 * Gives buttons named operations and passes them on to the bank's coordinator or, for the fuel
 * window, to the hangar. It keeps no state besides these two services.
 */
#include "engine/scene/Component.h"
#include "game/hangar/HangarController.h"
#include "game/ports/IBankServiceCoordinator.h"

/// Lets buttons lead to the bank and the fuel window without referring to their templates.
class BankLink : public engine::Component {
    ENGINE_CLASS(BankLink)
private:
    void Open(ProductType category) { coordinator->TriggerPromoteStoreCategory(category); }
    void Select(ProductType category) { coordinator->TriggerStoreCategory(category); }
    // The button knows no price, so the amount is zero and just the currency means something to
    // the receivers.
    void NotifyNotEnoughGold() { coordinator->TriggerNotEnoughMoney(VQ::Price::Gold(0)); }
    void OpenFuel();

    IBankServiceCoordinator* coordinator = nullptr;
    HangarController* hangarController = nullptr;  // null outside of the hangar
};

ENGINE_MEMBERS(BankLink, engine::Component) {
    members.Operation("Open", &BankLink::Open);
    members.Operation("Select", &BankLink::Select);
    members.Operation("NotifyNotEnoughGold", &BankLink::NotifyNotEnoughGold);
    members.Operation("OpenFuel", &BankLink::OpenFuel);
    members.Service(&BankLink::coordinator);
    // Optional, so that the component also works on pages outside of the hangar.
    members.OptionalService(&BankLink::hangarController);
}

void BankLink::OpenFuel() {
    // Without a hangar the click does nothing.
    if (hangarController) hangarController->OpenRefillGasTank();
}
