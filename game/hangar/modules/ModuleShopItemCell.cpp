/*
 * Draws a module's shop button from the installed vehicle's upgrades: the level, an optional bar
 * and an arrow. Events about upgrades and vehicles, as well as the end of a pause, lead to
 * UpdateElements, which reads the profile anew, so the cell holds no copy of the level that could
 * grow stale.
 */
#include "game/hangar/modules/ModuleShopItemCell.h"

#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/ModuleData.h"
#include "game/model/catalogue/VehicleInfo.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/ui/widgets/SimpleProgressBar.h"

ENGINE_MEMBERS(ModuleShopItemCell, ShopItemCell) {
    members.Field("moduleType", &ModuleShopItemCell::moduleType);
    members.Required("upgradeArrow", &ModuleShopItemCell::upgradeArrow);
    members.Required("lblLevel", &ModuleShopItemCell::lblLevel);
    members.Field("levelBar", &ModuleShopItemCell::levelBar);
    members.Field("moduleIndicatorColor", &ModuleShopItemCell::moduleIndicatorColor);
    members.Field("awaitedModuleIndicatorColor", &ModuleShopItemCell::awaitedModuleIndicatorColor);
}

void ModuleShopItemCell::OnCreate() {
    for (const EventId id :
         {EventId::VehiclesUpgradesReceived, EventId::VehicleInstalled, EventId::ModuleReceived})
        subscriptions.Add(id, {this, &ModuleShopItemCell::OnUpgradesChanged});
}
void ModuleShopItemCell::OnPause(bool paused) {
    if (!paused) UpdateElements();
}

std::shared_ptr<EntityData> ModuleShopItemCell::Data() const {
    // Find gives a pointer to the stored shared pointer, so a type without a record has to be
    // caught before it is dereferenced.
    const auto* record = GameData::moduleInfos.Find(moduleType);
    return record ? *record : nullptr;
}

int ModuleShopItemCell::Level() const {
    const auto upgrades = profile->InstalledVehicleUpgrades();
    return upgrades ? upgrades->GetModuleLevel(moduleType) : 0;
}

void ModuleShopItemCell::UpdateElements() {
    const auto upgrades = profile->InstalledVehicleUpgrades();
    const auto vehicle = profile->InstalledVehicleInfo();
    // Without upgrades or vehicle info the cell keeps what it showed before.
    if (!CanDraw() || !upgrades || !vehicle) return;
    const bool isAwaited = upgrades->awaitedModule == moduleType;
    lblLevel->SetText(std::to_string(Level()));
    // At least 1, so that a vehicle without upgrades for this module causes no division by zero.
    // Level 3 of 12 fills the bar to 0.25.
    const int maxLevel = std::max(vehicle->ModuleUpgradesMaxLevel(moduleType), 1);
    if (levelBar) levelBar->SetProgress(static_cast<float>(Level()) / static_cast<float>(maxLevel));
    upgradeArrow->SetColor(isAwaited ? awaitedModuleIndicatorColor : moduleIndicatorColor);
    // The awaited module keeps its arrow in the other colour; otherwise the arrow goes away at the
    // max level.
    upgradeArrow->GetObject().SetActive(isAwaited || !upgrades->IsModuleUpgradedMaximally(moduleType));
}
