/*
 * Shows or hides its own object and tints its image by the upgrades of the installed vehicle. Its
 * events share one handler that works both out anew from the profile.
 */
#include "game/hangar/modules/ModuleUpgradeStatus.h"

#include "game/model/IProfile.h"
#include "game/model/profile/VehicleUpgrades.h"

ENGINE_MEMBERS(ModuleUpgradeStatus, engine::Component) {
    members.Required("imgUpgrade", &ModuleUpgradeStatus::imgUpgrade);
    members.Field("awaitedColor", &ModuleUpgradeStatus::awaitedColor);
    members.Service(&ModuleUpgradeStatus::profile);
}

void ModuleUpgradeStatus::OnCreate() {
    // Must be read before OnChanged can tint the image, or the awaited colour could become the
    // default.
    defaultColor = imgUpgrade->GetColor();
    for (const EventId id : {EventId::AfterHangarInit, EventId::VehicleInstalled, EventId::ModuleBought,
                             EventId::ModuleReceived, EventId::VehiclesUpgradesReceived})
        subscriptions.Add(id, {this, &ModuleUpgradeStatus::OnChanged});
    GetObject().SetActive(false);
}

void ModuleUpgradeStatus::OnChanged(EventId, EventInfo*) {
    const auto upgrades = profile->InstalledVehicleUpgrades();
    // Without upgrades the badge stays as it was.
    if (!upgrades) return;
    GetObject().SetActive(upgrades->IsAnyModuleCanBePurchasedOrDelivered());
    imgUpgrade->SetColor(upgrades->IsWaitingForAnyModule() ? awaitedColor : defaultColor);
}
