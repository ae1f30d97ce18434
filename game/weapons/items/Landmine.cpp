/*
 * Puts a mine on the terrain, arms it on the owning client after a delay, and turns the first
 * touch into damage and an explosion. Set-up is a routine because the owner and the consumable's
 * values are needed, and those wait for the list of vehicles. Every removal goes through Remove,
 * on the client that owns the mine; the copies elsewhere explode in OnDestroy. isExploded ties
 * these paths together, so that each client shows one explosion.
 */
#include "game/weapons/items/Landmine.h"

#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Queries.h"
#include "engine/rooms/NetworkView.h"
#include "game/app/Events.h"
#include "game/audio/AudioDispatcher.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/render/effects/EffectPoolDispatcher.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

ENGINE_MEMBERS(Landmine, DamagingItem) {
    members.Required("explosionEffect", &Landmine::explosionEffect);
    members.Required("explosionSound", &Landmine::explosionSound);
    members.Service(&Landmine::connection);
}

void Landmine::OnRealtimeInstantiate(const MessageInfo&) {
    sphereCollider = GetObject().GetInChildren<SphereCollider>();
    PutCorrectly();
    StartRoutine(SetUpWhenVehiclesAreKnown());
}

void Landmine::PutCorrectly() {
    SceneObject& object = GetObject();
    // The ray starts half a unit above the mine, so one that lies exactly on the surface or
    // slightly in it still finds the ground.
    const auto ground = CastRay(object.Position() + object.Up() * 0.5f, -Vector3::Up(), 100,
                                BattleController::TerrainLayerMask());
    // The new rotation comes from the slope alone: the heading it was laid with is lost. Without
    // ground within reach the pose stays as it was.
    if (ground) object.SetPose(ground->point, Quaternion::FromTo(Vector3::Up(), ground->normal));
}

Routine Landmine::SetUpWhenVehiclesAreKnown() {
    co_await VehiclesListLoading();
    if (!TrySetUp()) co_return;
    if (!owner && IsMine()) co_return Remove();  // a bot that has left meanwhile
    sphereCollider->SetRadius(consumableInfoModel->Item().ActivationRadius());
    // The trigger stays disabled during the delay, so its owner can drive away.
    // UpdateColliderActivity asks again whose mine it is when the time is up.
    if (IsMine())
        CallLater({this, &Landmine::UpdateColliderActivity}, consumableInfoModel->Item().ActivationTime());
    subscriptions.Add(EventId::BeforeReconnecting, {this, &Landmine::OnBeforeReconnecting});
    subscriptions.Add(EventId::VehicleLeftTheGame, {this, &Landmine::OnVehicleLeftGame});
    subscriptions.Add(EventId::SwitchMasterFromMe, {this, &Landmine::OnSwitchMasterFromMe});
    // One handler serves both sides of the change; IsMine() decides which client removes the mine.
    subscriptions.Add(EventId::NowImMaster, {this, &Landmine::OnSwitchMasterFromMe});
}

void Landmine::UpdateColliderActivity() {
    sphereCollider->SetEnabled(IsMine());
}

void Landmine::OnTouched(Collider& other) {
    if (isExploded || other.IsTrigger() || !IsMine()) return;
    const VehicleController* entering = other.GetObject().GetInParents<VehicleController>();
    const float radius = consumableInfoModel->Item().Radius();
    // A copy: a kill may change the registry.
    for (const auto& vehicle : BattleControllerVehicles::List(BattleController::vehicles->GetAllVehicles())) {
        if (!vehicle || vehicle->IsDestroyed()) continue;
        // Whoever touched it is hit however far his centre is. With a radius of 5, a long vehicle
        // whose position is 6 away is damaged if it touched the mine, but a bystander at 6 is not.
        if (&*vehicle == entering ||
            Distance(vehicle->GetObject().Position(), GetObject().Position()) < radius)
            ReportDamage(*vehicle, GunShellInfo::ShellType::Landmine);
    }
    // After the loop, which still measures from the mine's position.
    Remove();
}

void Landmine::Remove() {
    if (isExploded) return;
    ShowExplosion();
    DestroyForAll();
}

void Landmine::ShowExplosion() {
    // Set before DestroyForAll is called, so OnDestroy doesn't show a second explosion here.
    isExploded = true;
    EffectPoolDispatcher::GetFromPool(explosionEffect, GetObject().Position(), {});
    audioDispatcher->PlayClipAtPosition(explosionSound, AudioChannel::Explosion, GetObject().Position());
}

void Landmine::OnDestroy() {
    // Not when it goes with the scene.
    if (!isExploded && consumableInfoModel && GetObject().IsDestroyed() && BattleController::PlayerInBattle())
        ShowExplosion();
}

void Landmine::OnBeforeReconnecting(EventId, EventInfo*) {
    if (isExploded || !owner || !owner->IsMain()) return;
    Value mines = connection->GetStoredValue(kStoredMines);
    if (!mines.IsList()) mines = Value::List();
    // Each mine adds its own entry, and the first one starts the list: two mines leave a list of
    // two. Whoever reads it relies on this order of the three values.
    mines.Add(Value::List({instantiationData.ConsumableId, GetObject().Position(), GetObject().Rotation()}));
    connection->StoreValue(kStoredMines, mines);
}

void Landmine::OnVehicleLeftGame(EventId, EventInfo* info) {
    if (IsMine() && info->As<PlayerEvent>().playerId == instantiationData.OwnerId) Remove();
}

void Landmine::OnSwitchMasterFromMe(EventId, EventInfo*) {
    if (IsMine() && (!owner || owner->IsBot())) Remove();
}
