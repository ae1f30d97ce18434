/*
 * Turns a vehicle's turret frame by frame. RotateTurret puts the turn wanted by the input into the
 * rotation value, lets the behaviours change it, and then applies it or, if there is none, a step
 * towards the centre. Input, mouse and centering share one speed limit, taken from the vehicle's
 * max speed and the frame time. Without a turret in the model, RotateTurret does nothing and the
 * angle reads 0.
 */
#include "game/vehicle/turret/TurretControllerBase.h"

#include "engine/physics/Collider.h"
#include "game/app/Events.h"
#include "game/hud/BattleGUI.h"
#include "game/hud/BattleSettings.h"
#include "game/model/IProfile.h"
#include "game/ui/input/InputWrapper.h"
#include "game/ui/input/KeymapActions.h"
#include "game/util/MiscTools.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/aiming/IAimingController.h"
#include "game/vehicle/camera/IBattleCamera.h"

using namespace engine;

namespace {

constexpr float kEpsilon = 1e-6f;
constexpr float kIdleDegreesPerFrame = 0.3f;
constexpr float kCenteredDegrees = 0.01f;

}  // namespace

TurretControllerBase::TurretControllerBase(VehicleController& owner, IAimingController& aimingController,
                                           IProfile& profile, IBattleCamera& battleCamera,
                                           std::vector<ITurretBehaviour*> behaviours,
                                           ITurretBaseSettings& turretBaseSettings)
    : owner(owner),
      aimingController(aimingController),
      profile(profile),
      battleCamera(battleCamera),
      turretBehaviours(std::move(behaviours)),
      turretBaseSettings(turretBaseSettings),
      turret(owner.GetObject().Find("Body/Turret")) {
    if (turret) {
        shotPoint = turret->Find("ShotPoint");
        cannonEnd = turret->Find("CannonEnd");
        turretCollider = turret->Get<Collider>();
    }
    // This has to follow the search for the parts, because a behaviour may ask for the turret
    // while it initializes.
    for (ITurretBehaviour* behaviour : turretBehaviours)
        behaviour->Initialize(*this);
}

float TurretControllerBase::TurretRotationSpeed() const {
    return owner.MaxSpeed() * TurretRotationSpeedQualifier();
}

// The zoom factor multiplies the vehicle's own one and depends on whether a target is aimed at:
// 0.5 on top of 0.8 would leave 0.4.
float TurretControllerBase::TurretRotationSpeedQualifier() const {
    const float qualifier = owner.TurretRotationSpeedQualifier();
    if (!battleCamera.IsZoomed()) return qualifier;
    return qualifier * (owner.TargetAimed() ? turretBaseSettings.ZoomedAndAimedSpeedQualifier()
                                            : turretBaseSettings.ZoomedSpeedQualifier());
}

float TurretControllerBase::RotationAngle() const {
    return turret ? turret->LocalEulerAngles().y : 0;
}

void TurretControllerBase::SetRotationAngle(float yaw) {
    if (turret) turret->SetLocalRotation(Quaternion::Euler(0, yaw, 0));
}

void TurretControllerBase::ResetPosition() {
    SetRotationAngle(0);
    // Without this the jump to the centre would look like a turn and be announced as one.
    lastTurretLocalRotationY = 0;
}

void TurretControllerBase::RotateTurret() {
    if (!turret) return;
    if (IsCenteringRequested()) turretCentering = true;
    SetTurretRotationValue(GetInputRotationValue());
    // The behaviours haven't run yet, so only the player's turn or centering drops the aim, not a
    // turn by auto-aiming.
    if (TurretRotationValue() != 0 || turretCentering) aimingController.ResetAim();
    for (ITurretBehaviour* behaviour : turretBehaviours)
        behaviour->Execute();
    TurretRotation();
}

bool TurretControllerBase::IsCenteringRequested() const {
    if (profile.MouseControlledCamera()) return false;
    return InputWrapper::GetButtonDown(KeymapActions::CENTER_TURRET) ||
           (!profile.FireOnDoubleTap() && InputWrapper::GetDoubleTap());
}

float TurretControllerBase::GetInputRotationValue() {
    const float maxChange = TurretRotationSpeed() * World::Current().DeltaTime();
    if (profile.MouseControlledCamera()) return GetMouseRotationValue(maxChange);
    const float axis = InputWrapper::GetAxis(KeymapActions::TURRET_ROTATION);
    if (axis == 0 || BattleGUI::IsWindowOnScreen()) return 0;
    // Sensitivity may raise the axis beyond 1; the clamp keeps the turn within the turret's speed.
    return maxChange *
           Clamp(MiscTools::ApplySensitivity(axis, BattleSettings::TurretRotationSensitivity()), -1, 1);
}

float TurretControllerBase::GetMouseRotationValue(float maxChange) {
    constexpr float kMaxLag = 0.25f;  // seconds that the turret turns on after a quick move
    // What the mouse still had to its credit is dropped too, so the turret doesn't go on turning
    // when the zoom returns.
    if (!battleCamera.IsZoomed() || BattleGUI::IsWindowOnScreen()) return mouseTurn = 0;
    const float maxTurn = TurretRotationSpeed() * kMaxLag;
    // At 40 degrees per second, at most 10 degrees can wait to be turned, however far the mouse
    // moves.
    mouseTurn = Clamp(mouseTurn + turretBaseSettings.ZoomedDegreesPerPixel() *
                                      InputWrapper::GetAxis(KeymapActions::CAMERA_MOVEMENT_HORIZONTAL),
                      -maxTurn, maxTurn);
    const float change = Clamp(mouseTurn, -maxChange, maxChange);
    // The rest stays for the next frames. With a maxChange of 0.8, a request for 2 degrees is
    // turned as 0.8, 0.8 and 0.4.
    mouseTurn -= change;
    return change;
}

void TurretControllerBase::TurretRotation() {
    const float yaw = RotationAngle();
    // The yaw is read before this frame's turn, so the announcement is about the turn of the frame
    // before.
    AnnounceStartOrStop(yaw);

    float change = TurretRotationValue();
    // An actual turn cancels centering, so the turret doesn't swing back once the input ends.
    if (std::abs(change) >= kEpsilon) {
        turretCentering = false;
    } else if (turretCentering) {
        // DeltaAngle takes the short way round: from a yaw of 350 it is 10 degrees forward, not
        // 350 back.
        const float toCenter = DeltaAngle(yaw, 0);
        const float maxChange = TurretRotationSpeed() * World::Current().DeltaTime();
        turretCentering = std::abs(toCenter) >= kCenteredDegrees;
        change = turretCentering ? Clamp(toCenter, -maxChange, maxChange) : 0;
    }
    if (std::abs(change) >= kEpsilon) SetRotationAngle(yaw + change);
}

void TurretControllerBase::AnnounceStartOrStop(float yaw) {
    // Passing zero is no jump here: from 359.9 to 0.1 is 0.2 degrees and still counts as idle.
    const bool isIdle = std::abs(DeltaAngle(lastTurretLocalRotationY, yaw)) < kIdleDegreesPerFrame;
    lastTurretLocalRotationY = yaw;
    // Sends an event only when the state changes. The flag starts as false, so a turret that rests
    // from the beginning announces one stop.
    if (std::exchange(isTurretIdleFrameBefore, isIdle) == isIdle) return;
    Dispatcher::Send(isIdle ? EventId::StopTurretRotation : EventId::StartTurretRotation,
                     PlayerEvent{owner.PlayerId()});
}
