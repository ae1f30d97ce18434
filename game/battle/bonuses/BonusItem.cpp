/*
 * Carries one pick-up from its network payload to its removal. OnRealtimeInstantiate has to run
 * first, as it fills the view and the info on which the other steps rely. A touch by the own
 * vehicle only sends an attempt to all clients; BonusDispatcher decides on it and calls SetTaken,
 * and the master then calls DestroyForAll. OnDestroy gives back the point and the registration.
 */
#include "game/battle/bonuses/BonusItem.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Queries.h"
#include "engine/rooms/RoomClient.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/bonuses/BonusDispatcher.h"
#include "game/battle/bonuses/BonusPoints.h"
#include "game/battle/bonuses/MapBonus.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/network/InstantiationData.h"
#include "game/battle/network/SpawnEvents.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

ENGINE_MEMBERS(BonusItem, engine::Component) {
    members.Field("bonusType", &BonusItem::bonusType);
    members.Field("syncByMaster", &BonusItem::syncByMaster);
    members.Field("shadow", &BonusItem::shadow);
    members.Field("terrainMask", &BonusItem::terrainMask);
    members.Field("parameterType", &BonusItem::parameterType);
}

int BonusItem::BonusId() const {
    return view->ViewId();
}

void BonusItem::OnRealtimeInstantiate() {
    view = GetObject().Get<NetworkView>();
    info = *InstantiationDataBase::Parse<InstantiationDataBonus>(view->Payload()).BonusInfo;
    GetObject().SetName(Format("Bonus_{0}", BonusId()));
    BonusDispatcher::RegisterBonusItem(*this);
    // Done on each client that builds the item, so that a new master already knows which points
    // are occupied. A dropped item has index 0, which LockPoint ignores.
    BonusPoints::LockPoint(info.pointIndex);

    MapBonus* marker = GetObject().Get<MapBonus>();
    isMapBonus = marker != nullptr;
    // isMapBonus has to be set by now, because DestroyForAll uses it to decide whether to lower
    // the room's count. Clients other than the master keep the item where it is and go on.
    if (!PlaceOnGround() && BattleConnectManager::IsMasterClient()) return DestroyForAll();
    PlaceShadow();
    if (marker) marker->Show();
}

bool BonusItem::PlaceOnGround() {
    constexpr float kMaxDrop = 200;
    // An empty mask means that the item stays where it was announced, and counts as success.
    if (terrainMask.bits == 0) return true;
    // Starts one unit above the item, so that one lying slightly below the surface still finds it.
    const auto ground = CastRay(GetObject().Position() + Vector3::Up(), -Vector3::Up(), kMaxDrop, terrainMask,
                                Triggers::Ignore);
    if (ground) GetObject().SetPosition(ground->point);
    return ground.has_value();
}

void BonusItem::PlaceShadow() {
    if (!shadow) return;
    const SceneObject& parent = *shadow->Parent();
    const auto ground = CastLine(parent.Position() + Vector3::Up(), parent.Position() - Vector3::Up(),
                                 terrainMask, Triggers::Ignore);
    if (!ground) return;
    // Turns to the parent's heading first and then tilts from straight up to the ground's normal,
    // so the shadow lies flat on a slope.
    shadow->SetPose(ground->point, Quaternion::FromTo(Vector3::Up(), ground->normal) *
                                       Quaternion::Euler(0, parent.EulerAngles().y, 0));
}

void BonusItem::SetTaken(int byPlayer) {
    takerId = byPlayer;
    // Hiding also disables the trigger, so no further attempt starts here while the removal is on
    // its way.
    SetVisible(false);
}

void BonusItem::SetVisible(bool visible) {
    isVisible = visible;
    for (SceneObject* child : GetObject().Children())
        child->SetActive(visible);
    // Enabling the trigger also reports a vehicle that was waiting on the spot.
    if (Collider* trigger = GetObject().Get<Collider>()) trigger->SetEnabled(visible);
}

void BonusItem::OnTriggerEnter(Collider& other) {
    auto* vehicle = other.GetObject().GetInParents<VehicleController>();
    // Only the client that owns the vehicle reports the touch; otherwise every client that sees it
    // would send its own attempt. Without a view there is no id to send yet.
    if (!isVisible || !view || !vehicle || !vehicle->IsMine() || !vehicle->IsAvailable() ||
        vehicle->IsCrashing())
        return;
    if (parameterType != VehicleEffect::ParameterType::None) {
        if (auto tankEffect = VehicleEffect::TryGetEffectByType(parameterType)) {
            tankEffect->SetSource(bonusType);
            vehicle->ApplyEffect(*tankEffect);
        }
    }
    Dispatcher::Send(EventId::TryingTakeItem, TakeAttemptEvent{BonusId(), vehicle->PlayerId()},
                     Dispatcher::ToAll);
}

/// All three messages leave in one packet, so the room never sees only a part of the removal.
void BonusItem::DestroyForAll() {
    if (GetObject().IsDestroyed()) return;
    BonusSpawnEvent::Withdraw(BonusId());
    if (isMapBonus) BonusDispatcher::AddToMapBonusCount(-1);
    view->DestroyForAll();
}

void BonusItem::OnDestroy() {
    // Without a view OnRealtimeInstantiate never ran, so there is no lock or registration to undo.
    if (!view) return;
    BonusPoints::UnlockPoint(info.pointIndex);
    BonusDispatcher::UnRegisterBonusItem(*this);
    if (BattleConnectManager::IsMasterClient())
        Dispatcher::Send(EventId::BonusDestroyed, BonusDestroyedEvent{bonusType, BonusId()});
}
