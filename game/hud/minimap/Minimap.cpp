/*
 * Keeps one icon per player id and creates, hides or removes it as battle events arrive. The icons
 * place themselves; UpdateMap only gives them the shared conversion from world to minimap. Until
 * the main vehicle appears the minimap is inactive and availability changes are ignored, and
 * OnMainVehicleAppeared then catches up by going through all vehicles.
 */
#include "game/hud/minimap/Minimap.h"

#include "engine/interface/UIRect.h"
#include "engine/scene/World.h"
#include "game/app/bundles/SpriteFromAssetBundle.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/map/Map.h"
#include "game/hud/chat/BattleChatCommands.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"

ENGINE_MEMBERS(Minimap, engine::Component) {
    members.Required("itemTemplate", &Minimap::itemTemplate);
    members.OptionalService(&Minimap::map);
}

void Minimap::OnCreate() {
    subscriptions.Add(EventId::VehicleAvailabilityChanged, {this, &Minimap::OnVehicleAvailabilityChanged});
    subscriptions.Add(EventId::VehicleTakesDamage, {this, &Minimap::OnVehicleTakesDamage});
    subscriptions.Add(EventId::VehicleLeftTheGame, {this, &Minimap::OnVehicleLeftTheGame});
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &Minimap::OnMainVehicleAppeared});
    subscriptions.Add(EventId::BattleChatCommand, {this, &Minimap::OnBattleChatCommand});
}

void Minimap::OnStart() {
    // The main vehicle may have appeared before this runs; then the minimap must stay active.
    if (!mainVehAppeared) GetObject().SetActive(false);
    if (auto* minimapSprite = GetObject().Get<SpriteFromAssetBundle>())
        minimapSprite->SetSpriteFromAtlas("minimap_" + engine::World::Current().ActiveScene().Name());
    UpdateMap();
}

void Minimap::UpdateMap() {
    if (!map) {
        engine::LogError("No map found! Exiting...");
        // A zero scale puts all icons at their anchor.
        MinimapTankIcon::SetupMap({}, {});
        return;
    }
    const engine::Vector2 size = engine::UIRect::Of(*this).Size();
    const engine::Vector3 center = map->GetObject().Position();
    const engine::Vector3 extent = map->GetObject().WorldScale();
    // With the map's centre at x 100, an extent of 1000 and a minimap 200 wide, the offset is -100
    // and the scale 0.2, so a vehicle at x 600 stands at 100. The size is read once, so a resized
    // minimap needs another call.
    MinimapTankIcon::SetupMap({-center.x, -center.z}, {size.x / extent.x, size.y / extent.z});
}

MinimapTankIcon* Minimap::Find(int playerId) const {
    // A plain find, because operator[] would add an empty entry for an unknown player.
    const auto item = items.find(playerId);
    return item == items.end() ? nullptr : item->second.Get();
}

bool Minimap::IsVisible(int playerId) const {
    const MinimapTankIcon* const icon = Find(playerId);
    return icon && icon->IsVisible();
}

// Can be called repeatedly: an icon that already follows the player's current vehicle is only made
// active again.
void Minimap::ShowIcon(int playerId) {
    VehicleController* const vehicle = BattleController::vehicles->TryGetVehicle(playerId);
    if (!vehicle) return;
    auto& icon = items[playerId];
    // Destroying at once empties the handle, so the test below creates the replacement in the same
    // call. A delayed destruction could leave the old icon in use.
    if (icon && !icon->Follows(*vehicle))
        icon->GetObject().DestroyNow();  // the vehicle of an earlier connection
    if (!icon) {
        icon = itemTemplate.Asset()->Copy().Place(&GetObject()).Get<MinimapTankIcon>();
        icon->Setup(*vehicle);
        if (!vehicle->IsMain()) icon->GetObject().SetSiblingIndex(0);  // the own icon stays on top
    }
    icon->SetActive(true);
}

// Without removeItem the icon is kept for the next ShowIcon. The attacker marker is cleared in
// either case, so that it does not come back with the icon.
void Minimap::HideIcon(int playerId, bool removeItem) {
    MinimapTankIcon* const icon = Find(playerId);
    if (!icon) return;
    icon->SetActive(false);
    icon->SetIsAttacker(false);
    if (lastAttackerId == playerId) lastAttackerId = 0;
    if (!removeItem) return;
    icon->GetObject().Destroy();
    items.erase(playerId);
}

void Minimap::ShowAttacker(int attackerId) {
    MinimapTankIcon* const icon = Find(attackerId);
    // An attacker without an icon gets no marker, and lastAttackerId keeps its old value.
    if (!icon) return;
    icon->SetIsAttacker(true);
    lastAttackerId = attackerId;
}

void Minimap::HideAttacker(int attackerId) {
    if (MinimapTankIcon* icon = Find(attackerId)) icon->SetIsAttacker(false);
}

void Minimap::OnMainVehicleAppeared(EventId, EventInfo*) {
    mainVehAppeared = true;
    GetObject().SetActive(true);
    for (const auto& vehicle : BattleController::vehicles->GetAllVehicles()) {
        if (vehicle->IsAvailable()) ShowIcon(vehicle->PlayerId());
    }
    // The own icon is shown even if the loop passed the vehicle over as not available.
    ShowIcon(BattleController::MyPlayerId());
}

void Minimap::OnVehicleAvailabilityChanged(EventId, EventInfo* info) {
    // Nothing is lost by returning, as OnMainVehicleAppeared reads the availability of each
    // vehicle itself.
    if (!mainVehAppeared) return;
    const auto change = info->As<AvailabilityEvent>();
    if (change.isAvailable)
        ShowIcon(change.playerId);
    else
        HideIcon(change.playerId, false);
}

void Minimap::OnVehicleLeftTheGame(EventId, EventInfo* info) {
    // For a player who never had an icon this does nothing.
    HideIcon(info->As<PlayerEvent>().playerId, true);
}

void Minimap::OnVehicleTakesDamage(EventId, EventInfo* info) {
    const auto report = info->As<DamageReport>();
    const int myId = BattleController::MyPlayerId();
    // Only hits on the own vehicle by someone else count; damage done to oneself leaves the marker
    // where it is.
    if (report.victimId != myId || report.attackerId == myId) return;
    // The previous marker goes first, so that it moves from one attacker to the next.
    HideAttacker(lastAttackerId);
    ShowAttacker(report.attackerId);
}

void Minimap::OnBattleChatCommand(EventId, EventInfo* info) {
    const auto command = BattleChatCommands::Command::From(info);
    // Commands that cannot be read and senders without an icon are ignored.
    if (MinimapTankIcon* icon = command ? Find(command->senderId) : nullptr) icon->SetupChatMessage();
}
