/*
 * Hangs a shield on its owner's body once the vehicles are known, and takes it away when its time
 * is over or the owner is killed or leaves. All these ends meet in Disappearing: the client that
 * owns the object destroys it for everybody, the others hide theirs at once. Derived classes add
 * the visible parts in GenerateShield, as children of the item, so they are hidden and destroyed
 * with it.
 */
#include "game/weapons/items/ShieldItem.h"

#include "engine/graphics/Renderer.h"
#include "engine/rooms/NetworkView.h"
#include "game/app/Events.h"
#include "game/battle/BattleEvents.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

ENGINE_MEMBERS(ShieldItem, BattleItem) {}

void ShieldItem::OnRealtimeInstantiate(const MessageInfo&) {
    StartRoutine(SetUpWhenVehiclesAreKnown());
}

Routine ShieldItem::SetUpWhenVehiclesAreKnown() {
    co_await VehiclesListLoading();
    if (!TrySetUp()) co_return;
    SceneObject& object = GetObject();
    if (!owner) co_return Disappearing();
    object.SetParent(owner->Body(), KeepTransform::Local);
    object.SetLocalPosition({});
    object.SetLocalRotation({});
    CallLater({this, &ShieldItem::Disappearing}, consumableInfoModel->Duration());
    subscriptions.Add(EventId::VehicleKilled, {this, &ShieldItem::OnVehicleKilled});
    subscriptions.Add(EventId::VehicleLeftTheGame, {this, &ShieldItem::OnVehicleLeftGame});
    GenerateShield();
}

void ShieldItem::OnVehicleKilled(EventId, EventInfo* info) {
    if (info->As<KillEvent>().victimId == instantiationData.OwnerId) Disappearing();
}

void ShieldItem::OnVehicleLeftGame(EventId, EventInfo* info) {
    if (info->As<PlayerEvent>().playerId == instantiationData.OwnerId) Disappearing();
}

void ShieldItem::Disappearing() {
    // The timer and both events lead here, so whichever comes first calls off the rest.
    CancelAllCalls();
    subscriptions.Clear();
    if (RealtimeView().IsMine()) return DestroyForAll();
    GetObject().SetActive(false);
    // Must follow Clear(), which would drop it too.
    subscriptions.Add(EventId::NowImMaster, {this, &ShieldItem::OnIamMaster});
}

void ShieldItem::OnIamMaster(EventId, EventInfo*) {
    // Becoming master doesn't make every shield ours, so ownership is asked again.
    if (RealtimeView().IsMine()) DestroyForAll();
}

ENGINE_MEMBERS(ShieldItemVL, ShieldItem) {
    members.Required("shieldPartTemplate", &ShieldItemVL::shieldPartTemplate);
    members.Field("left", &ShieldItemVL::left);
    members.Field("right", &ShieldItemVL::right);
}

void ShieldItemVL::GenerateShield() {
    const Vector4 point = owner->ShieldPoint();
    std::vector<Renderer*> plates;
    if (left) plates.push_back(CreatePart({point.x, point.y, point.z}, point.w, false));
    // The right plate is the left one mirrored across the body: a point with x = 1.5 and w = 0.5
    // puts it at x = -1.5 with the scale (-0.5, 0.5, 0.5).
    if (right) plates.push_back(CreatePart({-point.x, point.y, point.z}, point.w, true));
    owner->AddRenderers(plates);
}

Renderer* ShieldItemVL::CreatePart(Vector3 localPosition, float scale, bool isMirrored) {
    NewTree plate = shieldPartTemplate->Copy();
    plate.Root().SetLocalPosition(localPosition);
    plate.Root().SetLocalScale({isMirrored ? -scale : scale, scale, scale});
    return plate.Place(&GetObject()).GetInChildren<Renderer>();
}
