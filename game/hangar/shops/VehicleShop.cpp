#include "game/hangar/shops/VehicleShop.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "game/economy/bank/IBankServiceCoordinator.h"
#include "game/hangar/HangarController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/VehicleInfo.h"
#include "game/ports/IVehicleStorage.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/services/analytics/AppMetricaWrapper.h"

using namespace engine;

namespace {

bool HasDoubleExp(IProfile& profile, int vehicleId) {
    return std::ranges::count(profile.DoubleExpVehicles(), vehicleId) > 0;
}

void ReportPurchase(AnalyticsEnums::Action action, int vehicleId, const IProfile& profile) {
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(AnalyticsEnums::Category::VehicleBuying)
                                   .SetAction(action)
                                   .SetLabel(AnalyticsEnums::Subject::VehicleID, vehicleId)
                                   .SetValue(profile.Level()));
}

}  // namespace

ENGINE_MEMBERS(VehicleShopItemCell, ShopItemCell) {
    members.Required("descriptionLabel", &VehicleShopItemCell::descriptionLabel);
    members.Required("tankTypeImage", &VehicleShopItemCell::tankTypeImage);
    members.Field("sprDoubleExp", &VehicleShopItemCell::sprDoubleExp);
    members.Field("waitingIndicator", &VehicleShopItemCell::waitingIndicator);
    members.Field("ownedMark", &VehicleShopItemCell::ownedMark);
}
ENGINE_MEMBERS(VehicleShop, ShopBase) {
    members.Field("colorsForGroups", &VehicleShop::colorsForGroups);
    members.Field("vehicleTypeSprites", &VehicleShop::vehicleTypeSprites);
    members.Field("doubleExpWrapper", &VehicleShop::doubleExpWrapper);
    members.Field("comingSoonTemplate", &VehicleShop::comingSoonTemplate);
    members.Field("comingSoonMaterial", &VehicleShop::comingSoonMaterial);
    members.Event("onFreeVehicleClick", &VehicleShop::onFreeVehicleClick);
    members.Operation("OnReceiveFreeVehicleClick", &VehicleShop::OnReceiveFreeVehicleClick);
    members.Service(&VehicleShop::vehicleStorage);
}
ENGINE_MEMBERS(FreeVehicleItem, engine::Component) {
    members.Required("lblGain", &FreeVehicleItem::lblGain);
}

// --- VehicleShopItemCell

void VehicleShopItemCell::OnCreate() {
    subscriptions.Add(EventId::VehicleBought, {this, &VehicleShopItemCell::OnVehicleBought});
}

std::shared_ptr<VehicleInfo> VehicleShopItemCell::Info() const {
    return std::dynamic_pointer_cast<VehicleInfo>(Data());
}

void VehicleShopItemCell::Init(std::shared_ptr<EntityData> record, const SpriteAtlas* atlas) {
    ShopItemCell::Init(std::move(record), atlas);
    if (!Info() || !atlas) return;
    const std::string number = Format("{0:00}", Info()->Id());
    GetObject().SetName("btnVehicle_" + number);
    ShowWaitingIndicator(false);
    if (!SetPreview(*atlas, number)) LogError("Preview sprite with id: {0} not found!", number);
}

void VehicleShopItemCell::SetVehicleType(std::span<const Color> colorsForGroups,
                                         std::span<const std::shared_ptr<Sprite>> vehicleTypeSprites) {
    const auto type = static_cast<std::size_t>(Info()->tankType);
    const auto group = static_cast<std::size_t>(Info()->vehicleGroup - 1);
    if (type < vehicleTypeSprites.size()) tankTypeImage->SetSprite(vehicleTypeSprites[type]);
    if (group < colorsForGroups.size()) tankTypeImage->SetColor(colorsForGroups[group]);
}

void VehicleShopItemCell::UpdateElements() {
    if (!CanDraw()) return;
    const auto info = Info();
    if (!info->Description().empty()) descriptionLabel->SetText(info->Description());
    sprImage->GetObject().SetActive(!info->IsComingSoon() || !sprLockedImage->GetSprite());
    sprLockedImage->GetObject().SetActive(info->IsComingSoon());
    DoubleExpSetActive(HasDoubleExp(*profile, info->Id()));
    Show(ownedMark, info->IsPurchased());
    DrawMarks(info->IsPurchased());
}

// --- VehicleShop

void VehicleShop::OnCreate() {
    Instance = this;
    IVehicleShop::Instance = this;
    FillPanel();
    subscriptions.Add(EventId::ActionBoxButtonClicked, {this, &VehicleShop::OnActionBoxButtonClicked});
    subscriptions.Add(EventId::VehicleBought, {this, &VehicleShop::OnVehicleBought});
    if (SelectedShopItem) OnItemSelected(VehicleInViewId());  // the stage's first vehicle
}

void VehicleShop::FillPanel() {
    ClearCells();
    vehiclesByGroups.clear();
    if (GameData::vehiclesSortedByPosition.empty()) return;
    for (const auto& vehicle : GameData::vehiclesSortedByPosition) {
        if (vehicle->IsHidden() && !vehicle->IsPurchased()) continue;
        vehiclesByGroups[vehicle->vehicleGroup].push_back(vehicle);
        dynamic_cast<VehicleShopItemCell&>(AddCell(vehicle))
            .SetVehicleType(colorsForGroups, vehicleTypeSprites);
    }
    SelectItem(profile->InstalledVehicle());
    Dispatcher::Send(EventId::VehicleShopFilled);
}

void VehicleShop::OnOpen() {
    opened = true;
    // An offer may have pointed at another vehicle than the installed one.
    if (const auto vehicle = SelectedRecord("OnOpen")) OnItemSelected(vehicle->Id());
}

void VehicleShop::OnClose() {
    opened = false;
    SelectItem(profile->InstalledVehicle());
    OnItemSelected(profile->InstalledVehicle());
}

int VehicleShop::VehicleInViewId() const {
    const auto vehicle = VehicleInViewInfo();
    return vehicle ? vehicle->Id() : 0;
}
std::shared_ptr<VehicleInfo> VehicleShop::VehicleInViewInfo() const {
    return SelectedShopItem ? std::dynamic_pointer_cast<VehicleInfo>(SelectedShopItem->Data()) : nullptr;
}
HangarVehicle* VehicleShop::HangarVehicleInView() const {
    return vehicleStorage->Find(VehicleInViewId());
}

void VehicleShop::OnItemSelected(int id) {
    ShowDoubleExp(id);
    Dispatcher::Send(EventId::VehicleSelected, EventInfo_I(id));
    SetupActionBox();
}

void VehicleShop::ShowDoubleExp(int id) {
    if (doubleExpWrapper) doubleExpWrapper->SetActive(HasDoubleExp(*profile, id));
}

void VehicleShop::SetupActionBox() {
    // The box is shared: an answer that comes after this shop has closed must not take it from another one.
    if (!opened || !SelectedRecord("SetupActionBox") || !ActionBoxModule::Instance) return;
    ActionBoxModule::Instance->Setup(ActionFor(*VehicleInViewInfo()), VehicleInViewInfo());
}

ActionBoxType VehicleShop::ActionFor(const VehicleInfo& vehicle) const {
    if (vehicle.IsComingSoon()) return ActionBoxType::ComingSoon;
    if (vehicle.LockCondition() && !vehicle.IsForVip()) return ActionBoxType::Inaccessible;
    if (vehicle.Id() == profile->InstalledVehicle()) return ActionBoxType::Installed;
    if (vehicle.IsPurchased()) return ActionBoxType::Install;
    if (vehicle.Id() == GameData::CurGameFreeVehicleId()) return ActionBoxType::FreeTank;
    return vehicle.HasActiveDiscount() ? ActionBoxType::Sale : ActionBoxType::Buy;
}

void VehicleShop::OnActionBoxButtonClicked(EventId, EventInfo* info) {
    const auto press = ActionBoxPress::From(info);
    const auto vehicle = VehicleInViewInfo();
    if (!press || !vehicle || IsWaitingForSaving()) return;
    switch (press->type) {
        case ActionBoxType::Buy:
        case ActionBoxType::Sale:
            return TryBuy(*vehicle, *press);
        case ActionBoxType::Install:
            return Install(vehicle->Id(), *press);
        case ActionBoxType::FreeTank:
            return onFreeVehicleClick();
        default:
            return;
    }
}

void VehicleShop::TryBuy(const VehicleInfo& vehicle, const ActionBoxPress& press) {
    if (!vehicle.VipCondition()) return hangarController->NavigateToVipShop(true);
    const int id = vehicle.Id();
    bankServiceCoordinator->TriggerMoneyAvailabilityActions(
        vehicle.DiscountedPrice().value_or(VQ::Price()), [&] { Buy(id, press); },
        [id, profile = profile] { ReportPurchase(AnalyticsEnums::Action::NotEnoughMoney, id, *profile); });
}

void VehicleShop::Buy(int id, const ActionBoxPress& press) {
    SelectedShopItem->SaleStickerSetActive(false);
    Send(CreateRequest("/shop/buyTank", id), press, [this, id] {
        SetupActionBox();
        Dispatcher::Send(EventId::VehicleBought, EventInfo_I(id));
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
    Send(CreateRequest("/shop/installTank", id), press, [this] {
        if (opened)
            SelectedShopItem->Select();  // the profile has moved the selection to the installed vehicle
        SetupActionBox();
        Dispatcher::Send(EventId::VehicleInstalled, EventInfo_I(profile->InstalledVehicle()));
    });
}

// --- FreeVehicleItem

void FreeVehicleItem::Initialize() {
    lblGain->SetText(Format("+{0}%", TruncateToInt(GameData::FreeVehicleCamoGain)));
}
