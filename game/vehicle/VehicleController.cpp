#include "game/vehicle/VehicleController.h"

#include <algorithm>
#include <climits>

#include "engine/content/Template.h"
#include "engine/graphics/Renderer.h"
#include "engine/navigation/NavigationMap.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Queries.h"
#include "engine/physics/RigidBody.h"
#include "engine/rooms/RoomClient.h"
#include "engine/services/Container.h"
#include "engine/sound/SoundClip.h"
#include "game/audio/AudioDispatcher.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/hangar/bodykits/BodykitController.h"
#include "game/hud/notices/Notifier.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/IConsumableInventoryPanelModel.h"
#include "game/ports/IConsumablesModel.h"
#include "game/render/destruction/CrashableVehicle.h"
#include "game/render/outline/IOutlineController.h"
#include "game/settings/Settings.h"
#include "game/vehicle/VehicleParams.h"
#include "game/vehicle/aiming/IAimingController.h"
#include "game/vehicle/turret/ITurretController.h"
#include "game/weapons/ShellPoolManager.h"

using namespace engine;

ENGINE_MEMBERS(VehicleController, engine::Component) {
    using V = VehicleController;
    members.Field("shotTemplate", &V::shotTemplate);
    members.Field("hitTemplate", &V::hitTemplate);
    members.Field("explosionTemplates", &V::explosionTemplates);
    members.Field("lookPoint", &V::lookPoint);
    members.Field("cameraEndPoint", &V::cameraEndPoint);
    members.Field("forCam", &V::forCam);
    members.Field("shootEffectPoints", &V::shootEffectPoints);
    members.Field("turretRotationSound", &V::turretRotationSound);
    members.Field("shotSound", &V::shotSound);
    members.Field("blowSound", &V::blowSound);
    members.Field("explosionSound", &V::explosionSound);
    members.Field("respawnSound", &V::respawnSound);
    members.Field("centerOfMass", &V::centerOfMass);
    members.Field("continuousFire", &V::continuousFire);
    members.Field("shellTypes", &V::shellTypes);
    members.Field("shotCorrection", &V::shotCorrection);
    members.Field("turretRotationSpeedQualifier", &V::turretRotationSpeedQualifier);
    members.Field("rotationSpeedQualifier", &V::rotationSpeedQualifier);
    members.Field("shieldPointPosition", &V::shieldPointPosition);
    members.Event("onVisibilityChanged", &V::onVisibilityChanged);
    members.Operation("Respawn", &V::OnRespawnCall);

    members.Service(&V::scope);
    members.Service(&V::profile);
    members.Service(&V::explosionsTransform, VehicleParams::CameraTransform);
    members.Service(&V::scoreCounter);
    members.Service(&V::shellPoolManager);
    members.Service(&V::settings);
    members.Service(&V::audioDispatcher);
    members.Service(&V::notifier);
    members.Service(&V::consumablesModel);
    members.Service(&V::inventoryPanelModel);
    members.Service(&V::aimingController);
    members.OptionalService(&V::turretController);
}

VehicleController::VehicleController() = default;
VehicleController::~VehicleController() = default;

// --- Identity

bool VehicleController::IsMain() const {
    if (isBot) return false;
    // Without a connection no view has an owner.
    return RoomClient::Current().IsConnectedAndReady() ? IsMine()
                                                       : data.playerId == BattleController::MyPlayerId();
}

bool VehicleController::IsMainsFriend() const {
    const VehicleController* main = BattleController::MyVehicle();
    return main && !IsMain() && BattleController::vehicles->AreFriends(*main, *this);
}

int VehicleController::OwnerId() const {
    if (!isBot) return data.playerId;
    const Room* room = RoomClient::Current().CurrentRoom();
    return room ? room->master : 0;
}

const VehicleInfo& VehicleController::VehicleInfo() const {
    return *GameData::vehicleInfos.At(id);
}

bool VehicleController::DoubleExperience() const {
    return IsMain() && profile->CurrentVehicleHasDoubleExp();
}

// --- Parameters

void VehicleController::SetArmor(int value) {
    data.armor = std::max(0, std::min(value, data.maxArmor));
}

void VehicleController::SetMaxArmor(int value) {
    data.maxArmor = std::abs(std::max(value, -INT_MAX));
    data.armor = std::min(data.armor, data.maxArmor);
}

void VehicleController::SetMaxSpeedPure(float value) {
    data.speed = std::abs(value);
    data.RecalcMaxSpeed();
}

void VehicleController::SetROF(float value) {
    data.rof = std::max(0.0f, value);
}

void VehicleController::SetIRCMROF(float value) {
    data.ircmRof = std::max(0.0f, value);
}

void VehicleController::PublishProperty(SyncProperty property, const Value& value) const {
    RoomClient& client = RoomClient::Current();
    if (!IsMine() || !client.IsInRoom()) return;
    const Value change = Value::Table({{PropertyKey(property), value}});
    if (isBot)
        client.SetRoomProperties(change);
    else
        client.SetPlayerProperties(change);
}

// --- State

void VehicleController::SetIsAvailable(bool available) {
    if (isAvailable == available) return;
    isAvailable = available;
    SetIsVisible(available);
    ApplyAvailability();
}

void VehicleController::ApplyAvailability() {
    if (selfObstacle) selfObstacle->SetEnabled(isAvailable);
    rb->SetCollisionsOn(isAvailable);
    rb->SetDetection(CollisionDetection::Discrete);
    rb->SetKinematic(!(IsMine() && isAvailable));
    Dispatcher::Send(EventId::VehicleAvailabilityChanged, EventInfo_II(data.playerId, isAvailable));
}

void VehicleController::SetIsVisible(bool shown) {
    if (visible == shown) return;
    visible = shown;
    VisibilityApply(shown);
}

void VehicleController::VisibilityApply(bool shown) {
    if (!GetObject().IsActiveInTree()) return;
    onVisibilityChanged(shown);
    if (lodGroup) lodGroup->ForceLevel(shown ? -1 : static_cast<int>(lodGroup->Levels().size()));
    std::erase(renderers, nullptr);
    for (const Handle<Renderer>& renderer : renderers)
        renderer->SetEnabled(shown);
}

void VehicleController::SetIsMarked(bool marked) {
    if (std::exchange(isMarked, marked) != marked && outlineController)
        outlineController->ShowOutline(marked);
}

// --- Motion and parts

Vector3 VehicleController::Velocity() const {
    return IsMine() ? rb->Velocity() : correctVelocity;
}

Vector3 VehicleController::AngularVelocity() const {
    return IsMine() ? rb->AngularVelocity() : Vector3();
}

Vector3 VehicleController::IndicatorPointPosition() const {
    return (indicatorPoint ? *indicatorPoint : GetObject()).Position();
}

void VehicleController::EnableBoundsColliders(bool enable) {
    for (const Handle<Collider>& collider : boundColliders) {
        if (collider) collider->SetEnabled(enable);
    }
}

GraphicsLevel VehicleController::GraphicsLevel() const {
    return settings->GraphicsLevel();
}

void VehicleController::AddRenderers(std::span<Renderer* const> added) {
    if (outlineController) outlineController->AddRenderers(added);
    if (lodGroup) return lodGroup->AddRenderers(0, added);
    for (Renderer* renderer : added) {
        renderers.emplace_back(renderer);
        if (!visible) renderer->SetEnabled(false);
    }
}

void VehicleController::RefreshRenderers() {
    // Inactive ones too: upgraded modules are switched on later, and have to hide with the vehicle.
    std::vector<Renderer*> all = GetObject().GetAllInChildren<Renderer>(true);
    // The wreck shows exactly when the vehicle doesn't.
    std::erase_if(all, [](const Renderer* renderer) {
        return renderer->GetObject().GetInParents<CrashTransformVehicle>();
    });
    renderers.assign(all.begin(), all.end());
    if (visible) return;
    for (Renderer* renderer : all)
        renderer->SetEnabled(false);
}

// --- Weapons

const Weapon& VehicleController::GetWeapon(ShellType shellType) const {
    const auto found = std::ranges::find(weapons, shellType, &Weapon::ShellType);
    if (found == weapons.end()) throw Error(Format("{0} has no weapon for {1}", Label(), shellType));
    return *found;
}

Weapon& VehicleController::GetWeapon(ShellType shellType) {
    return const_cast<Weapon&>(std::as_const(*this).GetWeapon(shellType));
}

float VehicleController::GetROF(ShellType shellType) const {
    switch (shellType) {
        case ShellType::Usual:
            return ROF();
        case ShellType::Missile_SACLOS:
            return DEFAULT_ROCKET_FIRE_RATE;
        case ShellType::IRCM:
            return IRCMROF();
        default:
            throw Error(Format("shellType {0} has no rate of fire", shellType));
    }
}

void VehicleController::UpdateWeapons() {
    for (Weapon& weapon : weapons)
        weapon.UpdateReloadingProgress();
}

VehicleController* VehicleController::TryGetHitTarget(const RayHit& hit) {
    return hit.Object().GetInParents<VehicleController>();
}

// --- Aiming

void VehicleController::Aiming() {
    if (aimingController) aimingController->Aiming();
}

VehicleController* VehicleController::Target() const {
    return aimingController ? aimingController->Target() : nullptr;
}

Vector3 VehicleController::TargetPosition() const {
    return aimingController ? aimingController->TargetPosition() : Vector3();
}

Vector3 VehicleController::AimPointLocalToTarget() const {
    const VehicleController* target = Target();
    return target ? target->GetObject().PointToLocal(TargetPosition()) : Vector3();
}

Bounds VehicleController::AimBounds() const {
    Bounds bounds = aimingController ? aimingController->AimBounds() : Bounds();
    bounds.center += Body()->Position();
    return bounds;
}

// --- Consumables

BattleConsumable* VehicleController::GetConsumable(int consumableId) const {
    const auto* found = consumables.Find(consumableId);
    return found ? found->get() : nullptr;
}

BattleConsumable* VehicleController::SuperWeaponBattleConsumable() const {
    return superWeaponInfoModel ? GetConsumable(superWeaponInfoModel->Id()) : nullptr;
}
