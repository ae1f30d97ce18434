#include "game/hud/status/SelfTankProgressBars.h"

#include "engine/interface/Label.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/ui/widgets/SimpleProgressBar.h"
#include "game/vehicle/VehicleController.h"

ENGINE_MEMBERS(SelfTankProgressBars, engine::Component) {
    members.Field("armorBars", &SelfTankProgressBars::armorBars);
    members.Field("reloadBars", &SelfTankProgressBars::reloadBars);
    members.Field("lblArmor", &SelfTankProgressBars::lblArmor);
}

void SelfTankProgressBars::OnCreate() {
    SetEnabled(false);
    std::erase(armorBars, nullptr);
    std::erase(reloadBars, nullptr);
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &SelfTankProgressBars::OnMainVehicleAppeared});
    subscriptions.Add(EventId::MyVehicleShots, {this, &SelfTankProgressBars::OnMyVehicleShots});
    subscriptions.Add(EventId::VehicleHealthChanged, {this, &SelfTankProgressBars::OnVehicleHealthChanged});
    subscriptions.Add(EventId::VehicleRespawned, {this, &SelfTankProgressBars::OnVehicleRespawned},
                      Dispatcher::HIGH_PRIORITY);
}

void SelfTankProgressBars::OnFrame() {
    const float progress = vehicle ? vehicle->WeaponReloadingProgress() : 1;
    for (const auto& bar : reloadBars)
        bar->SetProgress(progress);
    if (progress >= 1) SetEnabled(false);
}

void SelfTankProgressBars::RefreshArmor() {
    if (!vehicle || vehicle->MaxArmor() <= 0) return;
    for (const auto& bar : armorBars)
        bar->SetProgress(static_cast<float>(vehicle->Armor()) / static_cast<float>(vehicle->MaxArmor()));
    if (lblArmor) lblArmor->SetText(std::to_string(std::max(vehicle->Armor(), 0)));
}

void SelfTankProgressBars::OnMainVehicleAppeared(EventId, EventInfo*) {
    vehicle = BattleController::MyVehicle();
    myPlayerId = BattleController::MyPlayerId();
    SetEnabled(true);
    RefreshArmor();
}

void SelfTankProgressBars::OnVehicleHealthChanged(EventId, EventInfo* info) {
    if (info->As<ArmorEvent>().playerId == myPlayerId) RefreshArmor();
}

void SelfTankProgressBars::OnVehicleRespawned(EventId, EventInfo* info) {
    if (info->As<PlayerEvent>().playerId != myPlayerId) return;
    SetEnabled(true);
    RefreshArmor();
}
