/*
 * Lists the vehicles, shows the selected one and buys or installs it. A selection passes through
 * OnItemSelected, which fills in the details, announces the vehicle and sets up the shared action
 * box. A press of that box returns as an event and leads to TryBuy, Install or the free vehicle's
 * own event. Purchase and installation both end in OnInstalled after a successful response. The
 * profile says which vehicle is installed, and the selection falls back to that one when the shop
 * closes.
 */
#include "game/hangar/shops/VehicleShop.h"

#include "engine/base/Log.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "game/app/Events.h"
#include "game/audio/AudioDispatcher.h"
#include "game/hangar/HangarController.h"
#include "game/hangar/shops/VehicleShopItemCell.h"
#include "game/hangar/stage/VehicleStorage.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/VehicleInfo.h"
#include "game/ports/IBankServiceCoordinator.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/services/analytics/AppMetricaWrapper.h"
#include "game/ui/localization/Localizer.h"

using namespace engine;

namespace {

// The vehicle's id goes into the label and the player's level into the value, for completed
// purchases and for those that failed for lack of money.
void ReportPurchase(AnalyticsEnums::Action action, int vehicleId, const IProfile& profile) {
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(AnalyticsEnums::Category::VehicleBuying)
                                   .SetAction(action)
                                   .SetLabel(AnalyticsEnums::Subject::VehicleID, vehicleId)
                                   .SetValue(profile.Level()));
}

}  // namespace

ENGINE_MEMBERS(VehicleShop, ShopBase) {
    members.Field("colorsForGroups", &VehicleShop::colorsForGroups);
    members.Field("vehicleTypeSprites", &VehicleShop::vehicleTypeSprites);
    members.Required("lblVehicleName", &VehicleShop::lblVehicleName);
    members.Required("lblVehicleType", &VehicleShop::lblVehicleType);
    members.Required("imgVehicleType", &VehicleShop::imgVehicleType);
    members.Field("doubleExpWrapper", &VehicleShop::doubleExpWrapper);
    members.Field("comingSoonTemplate", &VehicleShop::comingSoonTemplate);
    members.Field("comingSoonMaterial", &VehicleShop::comingSoonMaterial);
    members.Event("onFreeVehicleClick", &VehicleShop::onFreeVehicleClick);
    members.Operation("OnReceiveFreeVehicleClick", &VehicleShop::OnReceiveFreeVehicleClick);
    members.Service(&VehicleShop::vehicleStorage);
}

void VehicleShop::OnCreate() {
    // Set before filling, because FillPanel sends VehicleShopFilled and its receivers may look for
    // the instance.
    Instance = this;
    FillPanel();
    subscriptions.Add(EventId::ActionBoxButtonClicked, {this, &VehicleShop::OnActionBoxButtonClicked});
    subscriptions.Add(EventId::VehicleBought, {this, &VehicleShop::OnVehicleBought});
    subscriptions.Add(EventId::ProfileInfoLoadedFromServer, {this, &VehicleShop::Redraw});
    subscriptions.Add(EventId::TimerTick, {this, &VehicleShop::Redraw});
    // The shop isn't open yet, so this shows and announces the vehicle but leaves the action box
    // alone.
    if (SelectedShopItem) OnItemSelected(VehicleInViewId());  // the stage's first vehicle
}

void VehicleShop::FillPanel() {
    ClearCells();
    // Rebuilt together with the cells. DeltaBarsModule takes its maxima from these groups, so
    // vehicles left out of the list don't count there either.
    vehiclesByGroups.clear();
    if (GameData::vehiclesSortedByPosition.empty()) return;
    for (const auto& vehicle : GameData::vehiclesSortedByPosition) {
        // A hidden vehicle stays listed for a player who owns it, so that it can still be selected
        // and installed.
        if (vehicle->IsHidden() && !vehicle->IsPurchased()) continue;
        vehiclesByGroups[vehicle->vehicleGroup].push_back(vehicle);
        // The cast throws if the template's cell is of another class.
        dynamic_cast<VehicleShopItemCell&>(AddCell(vehicle))
            .SetVehicleType(colorsForGroups, vehicleTypeSprites);
    }
    // Has to follow the loop, since SelectItem finds nothing until the cells exist.
    SelectItem(profile->InstalledVehicle());
    Dispatcher::Send(EventId::VehicleShopFilled);
}

void VehicleShop::OnOpen() {
    opened = true;
    // An offer may have pointed at another vehicle than the installed one.
    if (const auto vehicle = SelectedRecord("OnOpen")) OnItemSelected(vehicle->Id());
}

void VehicleShop::OnClose() {
    // Cleared first, so that the OnItemSelected call below brings back the installed vehicle's
    // details and announces it without touching the action box.
    opened = false;
    SelectItem(profile->InstalledVehicle());
    OnItemSelected(profile->InstalledVehicle());
}

int VehicleShop::VehicleInViewId() const {
    const auto vehicle = VehicleInViewInfo();
    return vehicle ? vehicle->Id() : 0;
}
std::shared_ptr<VehicleInfo> VehicleShop::VehicleInViewInfo() const {
    // Null without a selection, and also when the selected record isn't a vehicle; VehicleInViewId
    // turns both into 0.
    return SelectedShopItem ? std::dynamic_pointer_cast<VehicleInfo>(SelectedShopItem->Data()) : nullptr;
}
HangarVehicle* VehicleShop::HangarVehicleInView() const {
    return vehicleStorage->Find(VehicleInViewId());
}

// SelectedShopItem must already be set: receivers of the event such as DeltaBarsModule read the
// vehicle in view rather than the event's id.
void VehicleShop::OnItemSelected(int id) {
    ShowDetails(id);
    Dispatcher::Send(EventId::VehicleSelected, ItemEvent{id});
    SetupActionBox();
}

void VehicleShop::ShowDetails(int id) {
    const auto* cell = dynamic_cast<const VehicleShopItemCell*>(FindCell(id));
    if (!cell) return;
    const VehicleInfo& vehicle = *cell->Info();
    // The type is translated first and then inserted, with the group as the tier, into a second
    // translated text.
    const std::string type = Localizer::GetText(Format("lblVehicleType_{0}", vehicle.tankType));
    lblVehicleName->SetText(vehicle.Description());
    lblVehicleType->SetText(Localizer::GetText("lblVehicleTypeAndTier", type, vehicle.vehicleGroup));
    // Sprite and colour are copied from the cell, which received them in FillPanel, so list and
    // details agree.
    imgVehicleType->SetSprite(cell->TypeImage().GetSprite());
    imgVehicleType->SetColor(cell->TypeImage().GetColor());
    if (doubleExpWrapper) doubleExpWrapper->SetActive(cell->HasDoubleExp());
}

void VehicleShop::SetupActionBox() {
    // The box is shared: a response that arrives after this shop has closed must not take it from another one.
    if (!opened || !SelectedRecord("SetupActionBox") || !ActionBoxModule::Instance) return;
    ActionBoxModule::Instance->Setup(ActionFor(*VehicleInViewInfo()), VehicleInViewInfo());
}

// The order of the tests decides: an installed or purchased vehicle with a running discount gives
// Installed or Install, not Sale.
ActionBoxType VehicleShop::ActionFor(const VehicleInfo& vehicle) const {
    if (vehicle.IsComingSoon()) return ActionBoxType::ComingSoon;
    // VIP vehicles pass this test and can reach Buy or Sale; TryBuy then checks the VIP condition.
    if (vehicle.LockCondition() && !vehicle.IsForVip()) return ActionBoxType::Inaccessible;
    if (vehicle.Id() == profile->InstalledVehicle()) return ActionBoxType::Installed;
    if (vehicle.IsPurchased()) return ActionBoxType::Install;
    if (vehicle.Id() == GameData::CurGameFreeVehicleId()) return ActionBoxType::FreeTank;
    return vehicle.HasActiveDiscount() ? ActionBoxType::Sale : ActionBoxType::Buy;
}

void VehicleShop::OnActionBoxButtonClicked(EventId, EventInfo* info) {
    const auto press = ActionBoxPress::From(info);
    const auto vehicle = VehicleInViewInfo();
    // A press is dropped, not queued, while a request of any shop is pending.
    if (!press || !vehicle || IsWaitingForSaving()) return;
    switch (press->type) {
        case ActionBoxType::Buy:
        case ActionBoxType::Sale:
            return TryBuy(*vehicle, *press);
        case ActionBoxType::Install:
            return Install(vehicle->Id(), *press);
        case ActionBoxType::FreeTank:
            // Sends no request here; whatever is connected to the event carries on.
            return onFreeVehicleClick();
        default:
            return;
    }
}

void VehicleShop::TryBuy(const VehicleInfo& vehicle, const ActionBoxPress& press) {
    // Checked before the money, so a player who lacks VIP is led to the VIP shop without being
    // asked to top up first.
    if (!vehicle.VipCondition()) return hangarController->NavigateToVipShop(true);
    const int id = vehicle.Id();
    // The coordinator gets both outcomes: the purchase itself, and a report for the case that the
    // money is short.
    bankServiceCoordinator->TriggerMoneyAvailabilityActions(
        press.price, [&] { Buy(id, press); },
        [id, profile = profile] { ReportPurchase(AnalyticsEnums::Action::NotEnoughMoney, id, *profile); });
}

void VehicleShop::Buy(int id, const ActionBoxPress& press) {
    // The sticker goes at once, without waiting for the response. A selection exists, because the
    // press handler has found its vehicle.
    SelectedShopItem->SaleStickerSetActive(false);
    Send(CreateRequest("/shop/buyTank", id, press.price), press, [this, id] {
        // Selection, action box and VehicleInstalled come first, so receivers of VehicleBought
        // find the shop already showing the new state.
        OnInstalled();
        Dispatcher::Send(EventId::VehicleBought, ItemEvent{id});
        ReportPurchase(AnalyticsEnums::Action::Bought, id, *profile);
        AppMetricaWrapper::ReportEvent(AppMetricaWrapper::Events::Buying)
            .Next(AppMetricaWrapper::ParameterLevel1::InGame)
            .Next(AppMetricaWrapper::ParameterLevel2::Vehicle)
            .NextId(id)
            .AddLevelInValue()
            .Send();
    });
}

void VehicleShop::Install(int id, const ActionBoxPress& press) {
    // No price is passed, as installing an owned vehicle costs nothing.
    Send(CreateRequest("/shop/installTank", id), press, [this] { OnInstalled(); });
}

void VehicleShop::OnInstalled() {
    if (opened) SelectedShopItem->Select();  // the profile has moved the selection to the installed vehicle
    // Needed even when the same cell stays selected, because its action has changed from Buy or
    // Install to Installed.
    SetupActionBox();
    audioDispatcher->PlayClip(UIHangarSoundEnum::InstallVehicle);
    // The id is read from the profile, not from the request, so the profile must be up to date by
    // now. DeltaBarsModule redraws its last comparison on this event.
    Dispatcher::Send(EventId::VehicleInstalled, ItemEvent{profile->InstalledVehicle()});
}
