/*
 * Drives a tank by smoothed input and fires its shells, with separate paths for the player's own
 * tank and for copies. On the own tank, each physics step has MovePlayer ease axisAcceleration
 * towards the input, derive the target speeds from it and pass them to the base class; a copy only
 * animates its wheels and estimates its turning. Both fire through DoPrimaryFireAsync, which waits
 * for a shell before it shows anything. Recoil and hits need either accelerationHandler or
 * vehicleForceApplier, which InitializeVehicle settles.
 */
#include "game/vehicle/TankControllerVL.h"

#include "engine/sound/SoundClip.h"
#include "game/audio/AudioDispatcher.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/BattleEvents.h"
#include "game/render/effects/EffectPoolDispatcher.h"
#include "game/render/skidmarks/SkidmarksPoint.h"
#include "game/vehicle/CruiseControlModifier.h"
#include "game/vehicle/VehicleParams.h"
#include "game/vehicle/aiming/IAimingController.h"
#include "game/vehicle/camera/IBattleCamera.h"
#include "game/vehicle/physics/TransmissionController.h"
#include "game/vehicle/physics/VehicleAccelerationHandler.h"
#include "game/weapons/DamageEvent.h"
#include "game/weapons/Shell.h"
#include "game/weapons/ShellPoolManager.h"

using namespace engine;

ENGINE_MEMBERS(TankControllerVL, TankController) {
    using T = TankControllerVL;
    members.Field("idleSound", &T::idleSound);
    members.Field("trackSound", &T::trackSound);
    members.Field("accelerationSound", &T::accelerationSound);
    members.Field("reloadingSound", &T::reloadingSound);
    members.Field("reverseSound", &T::reverseSound);
    members.Field("xAxisAccelerationStep", &T::xAxisAccelerationStep);
    members.Field("yAxisAccelerationStep", &T::yAxisAccelerationStep);
    members.Field("xAxisInertion", &T::xAxisInertion);
    members.Field("yAxisInertion", &T::yAxisInertion);
    members.Field("yAxisChangingDirectionInertion", &T::yAxisChangingDirectionInertion);
    members.Field("rotationSpeedInZoom", &T::rotationSpeedInZoom);
    members.Service(&T::battleCamera);
    members.Service(&T::movementModifiers, VehicleParams::YAxisModifier);
}

void TankControllerVL::InitializeVehicle() {
    transmissionController = GetObject().Get<TransmissionController>();
    TankController::InitializeVehicle();
    stateDispatcher.Init(data.playerId);

    // Bots and lower graphics levels leave the list empty, so DrawSkidmarks then has nothing to
    // loop over.
    if (!IsBot() && Suspension() && GraphicsLevel() >= ::GraphicsLevel::HighQuality) {
        for (SkidmarksPoint* point : Suspension()->GetAllInChildren<SkidmarksPoint>()) {
            point->Init(*this);
            skidmarkPoints.emplace_back(point);
        }
    }
    accelerationHandler = GetObject().Get<VQ::Physics::VehicleAccelerationHandler>();
    // Created exactly when there is no handler, so code that finds accelerationHandler null may
    // use this one unchecked.
    if (!accelerationHandler) vehicleForceApplier.emplace(Rb(), ShotPoint());
    subscriptions.Add(EventId::StartBurstFire, {this, &TankControllerVL::OnStartBurstFire});
}

void TankControllerVL::OnPhysicsStep() {
    // This skips the base class's step too, so the updated flag stays set until the tank is
    // available again.
    if (!IsInitialized() || !IsAvailable()) return;
    if (IsMine()) {
        MovePlayer();
        DrawSkidmarks();
    } else {
        AnimateClone();
        StoreCloneRotation();
    }
    TankController::OnPhysicsStep();
}

void TankControllerVL::Respawn(Vector3 position, Quaternion rotation, bool restoreLife) {
    TankController::Respawn(position, rotation, restoreLife);
    // Without this the tank would set off with the throttle and steering of its last life.
    axisAcceleration = {};
    // Announces a standing engine too, whose sound has ended with the last life.
    stateDispatcher.Init(data.playerId);
}

void TankControllerVL::PlayExplosionSound() {
    if (!IsDestroyed()) TankController::PlayExplosionSound();
}

// --- Drive

float TankControllerVL::YAxisControl() const {
    float throttle = TankController::YAxisControl();
    // Each modifier gets the result of the one before, so their order matters. A call can also
    // change state, as CruiseControlModifier clears its flag in it.
    for (VehicleOptions::IValueModifier* modifier : movementModifiers)
        throttle = modifier->ModifyValue(throttle);
    return throttle;
}

float TankControllerVL::ZoomRotationSpeed() const {
    // The cap applies before the steering, so that the whole range of the stick stays useful: at a
    // full speed of 30 and a cap of 20, half steering gives 10 and not 15.
    return std::min(MaxSpeed() * rotationSpeedQualifier, rotationSpeedInZoom) * axisAcceleration.x;
}

float TankControllerVL::Accelerate(float oldValue, float newValue, float step, float inertia,
                                   bool isSteering) {
    // With the default throttle values, 0 towards 1 moves at 1.5 per second, 1 towards 0 at 3, and
    // 0.5 towards -1 at 7.5. The sign is tested first, so 0.5 towards -0.2 counts as a reversal
    // although it is also smaller.
    if (oldValue * newValue < 0)
        step *= yAxisChangingDirectionInertion;
    else if (std::abs(newValue) < std::abs(oldValue))
        step *= inertia;
    // At 1.5 per second, a time step of 0.02 seconds allows a change of 0.03. MoveTowards stops at
    // the input instead of passing it.
    const float maxChange = step * World::Current().DeltaTime();
    if (isSteering)
        stateDispatcher.RegisterRotation(oldValue, newValue);
    else
        stateDispatcher.RegisterMovement(oldValue, newValue, maxChange);
    return MoveTowards(oldValue, newValue, maxChange);
}

// Advances by a whole time step on each call, as does the throttle's counterpart, so each is to be
// called once per physics step. XAxisAcceleration reads the value without moving it.
float TankControllerVL::CalcXAxisAcceleration() {
    return axisAcceleration.x =
               Accelerate(axisAcceleration.x, XAxisControl(), xAxisAccelerationStep, xAxisInertion, true);
}

float TankControllerVL::CalcYAxisAcceleration() {
    return axisAcceleration.y =
               Accelerate(axisAcceleration.y, YAxisControl(), yAxisAccelerationStep, yAxisInertion, false);
}

void TankControllerVL::MovePlayer() {
    // Has to come before the rotation speed is chosen, because both variants read the smoothed
    // steering.
    CalcXAxisAcceleration();
    curSpeed = CalcYAxisAcceleration() * MaxSpeed();
    curMaxRotationSpeed = battleCamera->IsZoomed() ? ZoomRotationSpeed() : RotationSpeed();
    TankController::MovePlayer();
    if (transmissionController) transmissionController->Receive();
}

void TankControllerVL::DrawSkidmarks() {
    const bool stands =
        std::max(std::abs(curSpeed), std::abs(curMaxRotationSpeed)) < SKIDMARKS_SPEED_THRESHOLD;
    // The exchange stores the new state and returns the last one. The first standing step
    // therefore still goes on to chop the marks, and those after it return here.
    if (std::exchange(isChoppedSkidmarks, stands) && stands) return;
    for (const Handle<SkidmarksPoint>& point : skidmarkPoints) {
        // Each point is judged by itself: one that has lost the ground is chopped while the others
        // draw on.
        if (!stands && point->CheckGroundContact())
            point->Draw();
        else
            point->Chop();
    }
}

// --- Copies

Vector3 TankControllerVL::AngularVelocity() const {
    return IsMine() ? Rb().AngularVelocity() : cloneAngularVelocity;
}

void TankControllerVL::AnimateClone() {
    if (!transmissionController) return;
    const float speed = CurrentSpeed(), turning = LocalAngularVelocity().y;
    // A copy turning in place has almost no speed, which would leave its wheels still, so the
    // turning rate drives them instead. At a speed of 0.01 and a turning of 0.4, Spin gets 0.4; at
    // a speed of 5 it gets 5.
    const bool turnsOnTheSpot = std::abs(speed) < 0.03f && std::abs(turning) >= 1e-6f;
    transmissionController->Spin(turnsOnTheSpot ? turning : speed);
    transmissionController->Turn(turning);
}

void TankControllerVL::StoreCloneRotation() {
    // A copy moves once per frame, however many physics steps that has.
    const double now = World::Current().Time();
    if (now <= lastRotationTime) return;
    const Quaternion rotation = GetObject().Rotation();
    // The turn since the last stored rotation, about an axis in world space, since the inverse
    // stands on the right.
    const Quaternion delta = rotation * Inverse(lastRotation);
    // A quaternion and its negative are the same rotation. Flipping the axis for a negative w, and
    // using the size of w below, picks the shorter way: 350 degrees become 10 in the opposite
    // direction.
    const Vector3 axis = Normalized(Vector3{delta.x, delta.y, delta.z}) * (delta.w < 0 ? -1.0f : 1.0f);
    const float radians = 2 * std::atan2(Length(Vector3{delta.x, delta.y, delta.z}), std::abs(delta.w));
    // A turn of 0.1 radians in 0.02 seconds gives 5 radians per second. The early return above
    // keeps the divisor from being zero.
    cloneAngularVelocity = axis * (radians / static_cast<float>(now - lastRotationTime));
    lastRotation = rotation;
    lastRotationTime = now;
}

// --- Fire

bool TankControllerVL::PrimaryFire() {
    MarkActivity();
    Weapon& gun = GetWeapon(DefaultShellType());
    // Only the own tank waits for its reload. A copy fires when it is told to, as the shot has
    // already been decided elsewhere.
    if (IsMine() && !gun.IsReady()) return false;
    gun.RegisterShot();
    DoPrimaryFireAsync();
    return true;
}

Task<> TankControllerVL::DoPrimaryFireAsync() {
    const Handle<TankControllerVL> self = this;
    const Vector3 origin = ShotOrigin();
    // Origin and direction are taken before the wait, so that neither a moving gun nor a reset
    // target changes them while the shell is fetched.
    const Quaternion aim = TargetAimed()
                               ? Quaternion::LookRotation(TargetPosition() - origin, ShotPoint()->Up())
                               : ShotPoint()->Rotation();
    const Handle<Shell> shell =
        co_await shellPoolManager->GetShell(shellInfo.at(0).shellTemplateName, origin, aim);
    if (!shell) co_return;
    // The tank may be gone after the wait, so no member may be touched before this test. The shell
    // is then handed back unused.
    if (!self) co_return shell->Disactivate();

    PlayShootAnimation();
    // Not seen: the player looks through the gun sight, and wants to see his hit there.
    if (!accelerationHandler) {
        vehicleForceApplier->AddShotForce();
    } else if (IsVisible()) {
        accelerationHandler->AddForce(Turret()->Forward() * -SHOOT_ACCELERATION_MULTIPLIER);
        accelerationHandler->Recoil(Turret()->Forward());
    }
    if (IsVisible())
        EffectPoolDispatcher::GetFromPool(shotTemplate, CannonEnd()->Position(), CannonEnd()->Rotation());
    continuousFire = false;  // from the first shot on, each one needs a press of its own
    // Passed before the shell is activated, and without its sign: reversing at -4 gives 4.
    shell->SetOwnerSpeed(std::abs(curSpeed));
    shell->Activate(*this, data.attack, HitMask(), -1, ShellType::Usual);
    audioDispatcher->PlayClipAtPosition(shotSound, AudioChannel::Shot, origin);
}

void TankControllerVL::StartBurst() {
    // Only announces the shot. Copies fire when OnStartBurstFire receives it, while the shooter's
    // own tank ignores it there.
    Dispatcher::Send(EventId::StartBurstFire, ShotEvent{data.playerId, shellInfo.at(0).type},
                     Dispatcher::ToAll);
}

void TankControllerVL::OnStartBurstFire(EventId, EventInfo* info) {
    if (info->As<ShotEvent>().shooterId != data.playerId || IsMine() || !IsInitialized()) return;
    if (!IsMain() && GraphicsLevel() <= ::GraphicsLevel::LowQuality) return;
    // The target is picked for this one shot. It can be reset right after PrimaryFire, because the
    // aim is read before the wait for the shell.
    aimingController->RegularAiming();
    PrimaryFire();
    aimingController->ResetTarget();
}

void TankControllerVL::OnShellHit(EventId id, EventInfo* info) {
    TankController::OnShellHit(id, info);
    const DamageEvent hit = info->As<DamageEvent>();
    if (hit.victimId != data.playerId) return;
    const VehicleController* const attacker = BattleController::vehicles->TryGetVehicle(hit.attackerId);
    // Without the attacker there is no direction to push in, so the hull stays still.
    if (!attacker) return;
    if (accelerationHandler) {
        // The handler's push leads straight away from the attacker, whatever part of the hull was
        // struck.
        const Vector3 away = Normalized(GetObject().Position() - attacker->GetObject().Position());
        accelerationHandler->AddForce(away * DAMAGE_ACCELERATION_MULTIPLIER);
    } else {
        vehicleForceApplier->AddHitForce(GetObject().PointToWorld(hit.position), attacker->GetObject());
    }
}
