/*
 * Reacts to vehicle deaths. A kill event whose victim is this vehicle leads to Crash, and after a
 * delay to DeathAnimationDone. The tank version prepares its wreck in OnStart, detaches it and
 * keeps its old parent and local pose; Crash uses these to put the wreck where the tank is now,
 * then explodes it and lets it disappear. Respawn events only bring back the body kit's special
 * objects.
 */
#include "game/render/destruction/CrashableVehicle.h"

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/physics/RigidBody.h"
#include "game/app/Events.h"
#include "game/battle/BattleEvents.h"
#include "game/render/destruction/CrashedBodiesHandler.h"
#include "game/util/MiscTools.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/bodykits/BodykitController.h"

using namespace engine;

ENGINE_MEMBERS(CrashableVehicleBase, engine::Component) {
    members.Field("vehicleController", &CrashableVehicleBase::vehicleController);
    members.Field("deathAnimationSeconds", &CrashableVehicleBase::deathAnimationSeconds);
}

void CrashableVehicleBase::OnStart() {
    if (!vehicleController) vehicleController = GetObject().Get<VehicleController>();
    subscriptions.Add(EventId::VehicleKilled, {this, &CrashableVehicleBase::OnVehicleKilled});
}

void CrashableVehicleBase::OnVehicleKilled(EventId, EventInfo* info) {
    const int victimId = info->As<KillEvent>().victimId;
    // Kill events concern other vehicles too, so the victim has to be compared with this one's
    // player.
    if (victimId != vehicleController->PlayerId()) return;
    Crash();
    // Scheduled whatever Crash did: the base version is empty and the tank's may return early, yet
    // the event is still due.
    CallLater({this, &CrashableVehicleBase::EndDeathAnimation}, deathAnimationSeconds);
}

void CrashableVehicleBase::EndDeathAnimation() {
    Dispatcher::Send(EventId::DeathAnimationDone, PlayerEvent{vehicleController->PlayerId()});
}

ENGINE_MEMBERS(CrashTransformVehicle, engine::Component) {
    members.Field("turret", &CrashTransformVehicle::turret);
    members.Field("additionalObject", &CrashTransformVehicle::additionalObject);
    members.Field("appearanceChance", &CrashTransformVehicle::appearanceChance);
}

void CrashTransformVehicle::OnCreate() {
    if (!turret) LogError("CrashTransformVehicle.turret is not assigned!");
    if (additionalObject) additionalObject->SetActive(false);
}

void CrashTransformVehicle::AlignTurret(const SceneObject& target) {
    if (!turret) return;
    // Local values are copied as they are, so the two turrets line up only if their parents
    // correspond.
    turret->SetLocalPosition(target.LocalPosition());
    turret->SetLocalRotation(target.LocalRotation());
}

void CrashTransformVehicle::EnableAdditionalObject() {
    // With a chance of 50, a draw of 49 shows the part and a draw of 50 hides it.
    if (additionalObject) additionalObject->SetActive(Random::Shared().Int(0, 100) < appearanceChance);
}

ENGINE_MEMBERS(CrashableVehicleTank, CrashableVehicleBase) {
    members.Field("crashObject", &CrashableVehicleTank::crashObject);
}

void CrashableVehicleTank::OnStart() {
    // Goes first, because it fills in vehicleController, which the handlers below use.
    CrashableVehicleBase::OnStart();
    subscriptions.Add(EventId::VehicleRespawned, {this, &CrashableVehicleTank::OnVehicleRespawned});
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &CrashableVehicleTank::OnMainVehicleAppeared});
    if (!crashObject) crashObject = GetObject().GetInChildren<CrashTransformVehicle>(true);
    // The subscriptions above stay active without a wreck, so Restore still works.
    if (!crashObject) return;

    SceneObject& wreck = crashObject->GetObject();
    wreck.SetActive(false);
    // Parent and local pose must be read before SetParent(nullptr) below, which ends their
    // relation to the tank.
    initialParent = wreck.Parent();
    initialLocalPosition = wreck.LocalPosition();
    initialLocalRotation = wreck.LocalRotation();
    crashedBodiesHandler = VQ::Physics::CrashedBodiesHandler::Create(wreck.GetAllInChildren<RigidBody>(true));
    wreck.SetParent(nullptr);
}

void CrashableVehicleTank::OnDestroy() {
    subscriptions.Clear();
    if (!crashedBodiesHandler) return;
    // The detached wreck does not go with the tank, so its removal is left to the handler. The
    // callback holds its own copy of the handle, since this component may be gone when it runs.
    crashedBodiesHandler->MarkForDispose([wreck = crashObject] {
        if (wreck) wreck->GetObject().Destroy();
    });
}

void CrashableVehicleTank::Crash() {
    if (!crashObject || !crashedBodiesHandler || !crashedBodiesHandler->IsAvailable()) return;
    SceneObject& wreck = crashObject->GetObject();
    // Rebuilds the pose that the wreck would have as a child: with an unrotated, unscaled parent
    // at (10, 0, 5) and a local position of (0, 1, 0), it lands at (10, 1, 5).
    wreck.SetPose(initialParent->PointToWorld(initialLocalPosition),
                  initialParent->Rotation() * initialLocalRotation);
    wreck.SetActive(true);
    SetActiveOtherObjects(false);
    crashObject->EnableAdditionalObject();

    Random& random = Random::Shared();
    const Vector3 shift = random.InSphere() * EXPLOSION_CENTER_RANDOM_FACTOR;
    // The height of the random shift is dropped, so the centre moves only sideways and stays level
    // with the wreck's origin.
    crashedBodiesHandler->Explode(wreck.Position() + Vector3{shift.x, 0, shift.z},
                                  random.Float(EXPLOSION_FORCE_MIN, EXPLOSION_FORCE_MAX), EXPLOSION_RADIUS);
    // After the explosion, which puts every fragment back to its initial pose.
    if (const SceneObject* turret = vehicleController->Turret()) crashObject->AlignTurret(*turret);
    crashedBodiesHandler->Disappear();
}

void CrashableVehicleTank::SetActiveOtherObjects(bool value) {
    const BodykitController* const bodykit = vehicleController->BodykitController();
    if (bodykit && bodykit->HasSpecialObjects())
        MiscTools::SetObjectsActivity(bodykit->SpecialObjectTransforms(), value);
}

void CrashableVehicleTank::OnVehicleRespawned(EventId, EventInfo* info) {
    if (info->As<PlayerEvent>().playerId == vehicleController->PlayerId()) Restore();
}

void CrashableVehicleTank::OnMainVehicleAppeared(EventId, EventInfo*) {
    // The event's data is not used; the vehicle is asked whether it is the main one.
    if (vehicleController->IsMain()) Restore();
}
