/*
 * Fills the progress bars that set the installed vehicle against whatever is selected in a shop.
 * Shop and profile events arrive in OnSelectionChanged, which turns them into an item type for
 * UpdateBars. UpdateBars picks the method that computes current and compared values with their
 * maxima, and Show hands these to the bars. The maxima come from the vehicles that VehicleShop has
 * listed by group, so that shop must exist and be filled first.
 */
#include "game/hangar/shops/DeltaBarsModule.h"

#include "engine/base/Log.h"
#include "game/hangar/modules/ModuleShop.h"
#include "game/hangar/shops/BodyKitShop.h"
#include "game/hangar/shops/VehicleShop.h"
#include "game/model/IProfile.h"
#include "game/model/profile/UserVehicle.h"
#include "game/ui/widgets/ProgressBars.h"

ENGINE_MEMBERS(ParameterBar) {
    members.Field("parameter", &ParameterBar::parameter);
    members.Required("bar", &ParameterBar::bar);
}
ENGINE_MEMBERS(DeltaBarsModule, engine::Component) {
    members.Field("parameterBars", &DeltaBarsModule::parameterBars);
    members.Service(&DeltaBarsModule::profile);
}

void DeltaBarsModule::OnCreate() {
    // The four selection events name what to compare. The others change the installed vehicle or
    // its kits, so the same comparison has to be drawn again with new values.
    for (const EventId id :
         {EventId::VehicleSelected, EventId::ModuleSelected, EventId::PatternSelected, EventId::DecalSelected,
          EventId::VehiclesUpgradesReceived, EventId::ModuleReceived, EventId::VehicleInstalled,
          EventId::PatternExpired, EventId::DecalExpired})
        subscriptions.Add(id, {this, &DeltaBarsModule::OnSelectionChanged});
}

void DeltaBarsModule::OnSelectionChanged(EventId id, EventInfo*) {
    switch (id) {
        case EventId::VehicleSelected:
            return UpdateBars(ShopItemType::Vehicle);
        case EventId::ModuleSelected:
            return UpdateBars(ShopItemType::Module);
        case EventId::PatternSelected:
            return UpdateBars(ShopItemType::Pattern);
        case EventId::DecalSelected:
            return UpdateBars(ShopItemType::Decal);
        default:
            // These events don't say which shop is in use, so the last compared type is kept.
            // Before any selection it is None, and UpdateBars then draws nothing.
            return UpdateBars(lastSelectedType);
    }
}

void DeltaBarsModule::UpdateBars(ShopItemType itemType) {
    // Stored before the checks, so that a later event can still draw this comparison if the
    // vehicle isn't there yet.
    lastSelectedType = itemType;
    if (itemType == ShopItemType::None || !profile->InstalledUserVehicle()) return;
    // MaxParams dereferences the instance without a check of its own; this line covers the calls
    // made below.
    if (!VehicleShop::Instance) return engine::LogError("vehicleShop == null");
    switch (itemType) {
        case ShopItemType::Vehicle:
            return UpdateVehicleBars();
        case ShopItemType::Module:
            return UpdateModuleBars();
        case ShopItemType::Pattern:
            return UpdateBodykitBars(PatternShop::Instance.Get(), itemType);
        case ShopItemType::Decal:
            return UpdateBodykitBars(DecalShop::Instance.Get(), itemType);
        default:
            return;
    }
}

void DeltaBarsModule::UpdateVehicleBars() {
    const auto selected = VehicleShop::Instance->VehicleInViewInfo();
    if (!selected)
        return engine::LogError("DeltaBarsModule.UpdateVehicleBars: SelectedShopItem{0} == null",
                                VehicleShop::Instance->SelectedShopItem ? ".Data" : "");
    const auto installed = profile->InstalledVehicleInfo();
    // Each side is measured against its own group. With 300 of 600 installed and 400 of 1000
    // selected, the selected vehicle has more but fills less of its range.
    Show(installed->baseParams, selected->baseParams, MaxParams(installed->vehicleGroup),
         MaxParams(selected->vehicleGroup));
}

void DeltaBarsModule::UpdateModuleBars() {
    if (!ModuleShop::Instance) return;
    const UserVehicle vehicle(profile->InstalledVehicle(), profile->InstalledVehicleUpgrades());
    const ModuleType type = ModuleShop::Instance->ModuleInViewType();
    const Parameters current = vehicle.GetRealParameters(true, true);
    // Without a module in view, or with one at its top level, the vehicle is compared with itself
    // and the bars show no difference. Otherwise the next level is shown: level 2 is compared with
    // level 3.
    const bool canRise = type != ModuleType::None && !vehicle.Upgrades->IsModuleUpgradedMaximally(type);
    const Parameters max = MaxParams(vehicle.Info().vehicleGroup);
    Show(current, canRise ? vehicle.GetParameters(type, vehicle.GetModuleLevel(type) + 1) : current, max,
         max);
}

void DeltaBarsModule::UpdateBodykitBars(const BodyKitShop* shop, ShopItemType type) {
    if (!shop || !shop->SelectedShopItem) return;
    const UserVehicle vehicle(profile->InstalledVehicle(), profile->InstalledVehicleUpgrades());
    const Parameters max = MaxParams(vehicle.Info().vehicleGroup, shop->MaxParameters);
    // Both sides go through the same calculation and differ just in the kit id, which is 0 on the
    // current side when no kit is installed.
    Show(vehicle.GetParametersWithBodykit(shop->InstalledBodykitId(), type),
         vehicle.GetParametersWithBodykit(shop->SelectedShopItem->Data()->Id(), type), max, max);
}

VehicleInfo::Parameters DeltaBarsModule::MaxParams(int group, const Parameters& bestGains) {
    const auto& groups = VehicleShop::Instance->vehiclesByGroups;
    const auto listed = groups.find(group);
    // A group is missing when the shop has listed none of its vehicles; the maxima are then
    // default values.
    if (listed == groups.end()) return {};
    Parameters best, bestBase;
    for (const auto& info : listed->second) {
        const UserVehicle upgraded(info->Id(), std::make_shared<VehicleUpgrades>(
                                                   VehicleUpgrades::GetFullModuleUpgrades(info->Id())));
        for (const auto parameter : VehicleInfo::kAllParameters) {
            // Each parameter is maximised on its own, so the result may combine several vehicles
            // of the group.
            best[parameter] = std::max(best[parameter], upgraded.parameters[parameter]);
            bestBase[parameter] = std::max(bestBase[parameter], info->baseParams[parameter]);
        }
    }
    for (const auto parameter : VehicleInfo::kAllParameters)
        best[parameter] += bestGains[parameter] * bestBase[parameter];
    return best;
}

void DeltaBarsModule::Show(const Parameters& current, const Parameters& compared,
                           const Parameters& currentMax, const Parameters& comparedMax) {
    for (const auto& [parameter, bar] : parameterBars)
        bar->SetValues(current[parameter], compared[parameter], currentMax[parameter],
                       comparedMax[parameter]);
}
