/*
 * Displaces the camera's local position with noise when a vehicle dies near the rig, then glides
 * it back to where it was. UpdateCameraTarget supplies the viewed vehicle, and without one nothing
 * shakes. OnVehicleKilled filters the kills and turns distance into a magnitude, which Shake
 * applies over the following frames.
 */
#include "game/vehicle/camera/ShakeCameraEffect.h"

#include "engine/base/Random.h"
#include "engine/graphics/Camera.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/BattleEvents.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

ShakeCameraEffect::ShakeCameraEffect(IShakeCameraEffectSettings& settings, CameraRig rig, Camera& cam)
    : shakeSettings(settings), cameraTransform(rig), cam(cam) {
    subscriptions.Add(EventId::VehicleKilled, {this, &ShakeCameraEffect::OnVehicleKilled});
}

void ShakeCameraEffect::UpdateCameraTarget(VehicleController* vehicle) {
    cameraTarget = vehicle;
}

void ShakeCameraEffect::OnVehicleKilled(EventId, EventInfo* info) {
    // A second shake must not start during the first: it would take the displaced position for its
    // rest and leave the camera there.
    if (shaking.IsRunning() || !cameraTarget) return;
    const auto kill = info->As<KillEvent>();
    const VehicleController* const victim = BattleController::vehicles->TryGetVehicle(kill.victimId);
    if (!victim || (cameraTarget != victim && cameraTarget->PlayerId() != kill.killerId)) return;

    const Vector3 offset = victim->GetObject().Position() - cameraTransform.Position();
    // A ratio of squared distances, which saves the root: at half the limiting distance it is
    // 0.25, so the shake is still close to its maximum.
    const float remoteness = Dot(offset, offset) / shakeSettings.ShakeSqrDistance();
    if (remoteness >= 1) return;
    shaking = cam.StartRoutine(
        Shake(Lerp(shakeSettings.ShakeMagnitudeMax(), shakeSettings.ShakeMagnitudeMin(), remoteness)));
}

Routine ShakeCameraEffect::Shake(float magnitude) {
    const World& world = World::Current();
    SceneObject& camera = cam.GetObject();
    const Vector3 rest = camera.LocalPosition();
    const Vector2 noiseX = Random::Shared().InCircle() * shakeSettings.ShakeFrequency();
    const Vector2 noiseY = Random::Shared().InCircle() * shakeSettings.ShakeFrequency();

    const float duration = shakeSettings.ShakeDuration();
    for (float elapsed = 0; elapsed < duration; elapsed += world.DeltaTime()) {
        const auto noise = [&](Vector2 start) {
            // The sample point travels from a random start to the origin, so a higher frequency
            // covers more noise in the same time.
            const Vector2 point = Lerp(start, {}, elapsed / duration);
            return PerlinNoise(point.x, point.y) - 0.5f;
        };
        camera.SetLocalPosition(rest + Vector3{noise(noiseX), noise(noiseY), 0} * magnitude);
        co_await NextFrame();
    }
    const float returnDuration = shakeSettings.CameraReturnDuration();
    for (float elapsed = 0; elapsed < returnDuration; elapsed += world.DeltaTime()) {
        // Starts from the current position, not the one at the end of the shake, so the steps
        // compound and the return speeds up.
        camera.SetLocalPosition(Lerp(camera.LocalPosition(), rest, elapsed / returnDuration));
        co_await NextFrame();
    }
    camera.SetLocalPosition(rest);
}
