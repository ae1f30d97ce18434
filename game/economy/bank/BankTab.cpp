/*
 * Empties and refills a tab's list of cells, once on creation and again on each event registered
 * with RefillOn. The base tab only clears; the currency tab then adds the free vehicle.
 */
#include "game/economy/bank/BankTab.h"

#include "engine/interface/Selectable.h"
#include "engine/services/Container.h"
#include "game/hangar/shops/FreeVehicleItem.h"
#include "game/model/IProfile.h"

ENGINE_MEMBERS(BankTab, engine::Component) {
    members.Required("parentContainer", &BankTab::parentContainer);
    members.Service(&BankTab::profile);
    members.Service(&BankTab::instantiator);
}

ENGINE_MEMBERS(CurrencyBankTab, BankTab) {
    members.Required("freeVehicleItem", &CurrencyBankTab::freeVehicleItem);
    members.Event("onClickFreeVehicleEvents", &CurrencyBankTab::onClickFreeVehicleEvents);
}

void BankTab::OnCreate() {
    RefillOn(EventId::OnLanguageChange);
    FillTab();
}

void BankTab::FillTab() {
    parentContainer->DestroyChildren();
}

void CurrencyBankTab::OnCreate() {
    RefillOn(EventId::ProfileInfoLoadedFromServer);
    RefillOn(EventId::SettingsSubmited);
    // Comes last because the base fills the tab at once, through the virtual FillTab, so the
    // override above the base already runs here.
    BankTab::OnCreate();
}

void CurrencyBankTab::FillTab() {
    BankTab::FillTab();
    // The old cells are gone by now, so buying the vehicle leaves an empty list after the next
    // refill.
    if (profile->OwnsFreeVehicle()) return;
    engine::SceneObject& cell = instantiator->Create(*freeVehicleItem, parentContainer.Get());
    if (auto* item = cell.Get<FreeVehicleItem>()) item->Initialize();
    cell.GetInChildren<engine::Button>(true)->onClick.Add(this, &CurrencyBankTab::OnFreeVehicleClick);
}
