/*
 * Runs the purchase of modules for the installed vehicle, from the selected button to the module's
 * arrival. A selection passes through OnItemSelected, which announces it with ModuleSelected.
 * TryBuySelectedModule leads through the money check to Buy, and after a purchase ScheduleArrival
 * sets the timer. The wait ends in OnModuleReceived, reached from the delivery request or from the
 * timer through ChangeModuleManually, and ModuleReceived then tells the listeners.
 */
#include "game/hangar/modules/ModuleShop.h"

#include "engine/base/Log.h"
#include "game/app/Events.h"
#include "game/app/VequorTimer.h"
#include "game/audio/AudioDispatcher.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/ModuleData.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/ports/IBankServiceCoordinator.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/services/analytics/AppMetricaWrapper.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/MessageBox.h"

using namespace engine;
using AnalyticsEnums::Action;
using AnalyticsEnums::Category;

namespace {

// Serves both purchase and delivery reports; the event's value is the player's level, not a price.
void Report(Category category, Action action, ModuleType type, const IProfile& profile) {
    AnalyticsWrapper::LogEvent(
        AnalyticsEventParameters()
            .SetCategory(category)
            .SetAction(action, AnalyticsEnums::Subject::VehicleID, profile.InstalledVehicle())
            .SetLabel(AnalyticsEnums::Subject::ModuleType, type)
            .SetValue(profile.Level()));
}

void ReportUnaffordable(ModuleType type, const IProfile& profile) {
    Report(Category::ModuleBuying, Action::NotEnoughMoney, type, profile);
    AppMetricaWrapper::ReportEvent(AppMetricaWrapper::Events::Buying)
        .Next(AppMetricaWrapper::ParameterLevel1::InGame)
        .Next(AppMetricaWrapper::ParameterLevel2::Module)
        .Next(type)
        .AddLevelInValue()
        .AddVehicleIdInValue()
        .Send();
}

}  // namespace

ENGINE_MEMBERS(ModuleShop, ShopBase) {
    members.Field("moduleButtons", &ModuleShop::moduleButtons);
}

// --- Selection

void ModuleShop::OnCreate() {
    Instance = this;
    subscriptions.Add(EventId::VehicleInstalled, {this, &ModuleShop::OnVehicleInstalled});
    FillPanel();
}
void ModuleShop::OnDestroy() {
    // The timer's callback points to this object, so it must be gone before the object is.
    VequorTimer::Unsubscribe({this, &ModuleShop::ChangeModuleManually});
}

// Runs at creation and after each VehicleInstalled event, so that the buttons and the timer follow
// the vehicle that is installed now.
void ModuleShop::FillPanel() {
    for (const auto& button : moduleButtons) {
        button->UpdateElements();
        button->ScrollInit(nullptr, nullptr, {this, &ModuleShop::OnButtonSelected});
    }
    ScheduleArrival();
}

void ModuleShop::OnOpen() {
    opened = true;
    // lastItemID starts at 0, so the first opening selects the first button.
    OnItemSelected(lastItemID);
}
void ModuleShop::OnClose() {
    opened = false;
    // Listeners read -1 as no selection. SelectedShopItem itself is kept, so ModuleInViewType
    // still gives the last module after closing.
    if (SelectedShopItem) Dispatcher::Send(EventId::ModuleSelected, ItemEvent{-1});
}

void ModuleShop::OnButtonSelected(ShopItemCell& button) {
    OnItemSelected(static_cast<int>(static_cast<ModuleShopItemCell&>(button).Type()) - 1);
}

void ModuleShop::OnItemSelected(int index) {
    // The buttons must be listed in the order of their types, as a button of type 3 arrives here
    // as index 2. An index outside the list makes at() throw before any state changes.
    SelectedShopItem = moduleButtons.at(static_cast<std::size_t>(index));
    lastItemID = index;
    // Sent after both fields are set, so a listener that asks for the module in view gets the new
    // one.
    Dispatcher::Send(EventId::ModuleSelected, ItemEvent{index});
}

ModuleType ModuleShop::ModuleInViewType() const {
    return SelectedShopItem ? static_cast<ModuleShopItemCell&>(*SelectedShopItem).Type() : ModuleType::None;
}
std::shared_ptr<ModuleData> ModuleShop::ModuleInViewData() const {
    return SelectedShopItem ? std::static_pointer_cast<ModuleData>(SelectedShopItem->Data()) : nullptr;
}
ModuleType ModuleShop::AwaitedModule() const {
    const auto upgrades = profile->InstalledVehicleUpgrades();
    return upgrades ? upgrades->awaitedModule : ModuleType::None;
}

void ModuleShop::FocusOnAwaitedModule() {
    for (const auto& button : moduleButtons) {
        // Does nothing once the shop is closed, which matters because callbacks from messages and
        // requests can come late.
        if (opened && button->Type() == AwaitedModule()) button->Select();
    }
}

// --- Purchase and delivery

void ModuleShop::TryBuySelectedModule() {
    const auto upgrades = profile->InstalledVehicleUpgrades();
    const auto record = ModuleInViewData();
    if (IsWaitingForSaving() || !upgrades || !record) return;
    const ModuleType type = ModuleInViewType();
    if (upgrades->IsWaitingForAnyModule()) {
        // The answer may come when the shop is gone, so the callback keeps a handle and tests it
        // instead of using this.
        messageBox->Show(MessageBox::Type::Info, Localizer::GetText("WaitForModule"),
                         [shop = Handle(this)](MessageBox::Answer) {
                             if (shop) shop->FocusOnAwaitedModule();
                         });
    } else if (upgrades->IsModuleUpgradedMaximally(type)) {
        LogWarning("Cant upgrade maximally upgraded Module {0}", type);
    } else {
        const VQ::Price price = record->GetPriceForNextUpgrade();
        // The buying callback refers to local variables and so has to run before this function
        // returns; the other one holds copies of the type and the profile pointer.
        bankServiceCoordinator->TriggerMoneyAvailabilityActions(
            price, [&] { Buy(type, price); },
            [type, profile = profile] { ReportUnaffordable(type, *profile); });
    }
}

void ModuleShop::Buy(ModuleType type, const VQ::Price& shownPrice) {
    const auto request = CreateRequest("/shop/buyModule", profile->InstalledVehicle(), shownPrice);
    request->Form().Add("module", NameOf(type));
    const auto bought = [this, type] {
        audioDispatcher->PlayClip(UIHangarSoundEnum::InstallModule);
        Dispatcher::Send(EventId::ModuleBought, ItemEvent{0});
        // Reads the awaited module and its ready time from the profile, so the timer starts only
        // if the profile shows the order by now.
        ScheduleArrival();
        Report(Category::ModuleBuying, Action::Bought, type, *profile);
    };
    Send(request, {}, bought, [this] { FocusOnAwaitedModule(); });
}

void ModuleShop::DeliverModule(const VQ::Price& shownPrice) {
    const auto upgrades = profile->InstalledVehicleUpgrades();
    const ModuleType type = ModuleInViewType();
    // Delivery needs the module in view to be the awaited one; with any other selected, nothing is
    // sent.
    if (IsWaitingForSaving() || !upgrades || !upgrades->IsWaitingForNeededModule(type)) return;
    // Kept by value for the answer: if another vehicle is installed meanwhile, the module still
    // belongs to this one.
    const int vehicleId = profile->InstalledVehicle();
    const auto deliver = [&] {
        Send(CreateRequest("/shop/deliverModule", vehicleId, shownPrice), {},
             [this, vehicleId, type] { OnModuleReceived(vehicleId, type); });
    };
    bankServiceCoordinator->TriggerMoneyAvailabilityActions(shownPrice, deliver, [type, profile = profile] {
        Report(Category::ModuleDeliveryBuying, Action::NotEnoughMoney, type, *profile);
    });
}

void ModuleShop::ScheduleArrival() {
    // Dropping the old subscription first leaves at most one timer, however often this is called.
    VequorTimer::Unsubscribe({this, &ModuleShop::ChangeModuleManually});
    const auto upgrades = profile->InstalledVehicleUpgrades();
    scheduledModule =
        upgrades && upgrades->IsWaitingForAnyModule() ? upgrades->awaitedModule : ModuleType::None;
    // Past this test upgrades cannot be null, since scheduledModule differs from None only when
    // there were upgrades with a wait.
    if (scheduledModule != ModuleType::None)
        VequorTimer::Subscribe(upgrades->ModuleReadyTimeCeiling(), {this, &ModuleShop::ChangeModuleManually});
}

void ModuleShop::ChangeModuleManually() {
    const auto upgrades = profile->InstalledVehicleUpgrades();
    const ModuleType awaited = AwaitedModule();
    // The level has to rise before OnModuleReceived, which clears awaitedModule. A module awaited
    // at level 4 becomes level 5 here, and a repeated call finds nothing awaited and raises
    // nothing.
    if (awaited != ModuleType::None) upgrades->SetModuleLevel(awaited, upgrades->GetModuleLevel(awaited) + 1);
    // A response from the server may have brought the new level a moment earlier.
    const ModuleType arrived = awaited != ModuleType::None ? awaited : scheduledModule;
    if (arrived != ModuleType::None) OnModuleReceived(profile->InstalledVehicle(), arrived);
}

void ModuleShop::OnModuleReceived(int vehicleId, ModuleType moduleType) {
    // Cleared before ScheduleArrival, which would otherwise set the timer again for the module
    // that has just arrived. The search goes by id because the vehicle need not be the installed
    // one.
    if (const auto* upgrades = profile->VehicleUpgrades().Find(vehicleId))
        (*upgrades)->awaitedModule = ModuleType::None;
    ScheduleArrival();
    Report(Category::ModuleDeliveryBuying, Action::Bought, moduleType, *profile);
    LogInfo("OnModuleReceived vehicleId {0}, moduleType {1}", vehicleId, moduleType);
    // Comes last, so that listeners find the wait already ended in the profile.
    Dispatcher::Send(EventId::ModuleReceived, ModuleEvent{vehicleId, moduleType});
}
