/*
 * Pitches the camera up and back within 0.35 seconds when the player's vehicle fires a shell of
 * the usual type. Each such shot stops the running jolt before it starts a new one, so two
 * routines do not write the local rotation at once.
 */
#include "game/vehicle/camera/RecoilCameraEffect.h"

#include "engine/graphics/Camera.h"
#include "engine/scene/World.h"
#include "game/battle/BattleEvents.h"

using namespace engine;

RecoilCameraEffect::RecoilCameraEffect(Camera& cam) : cam(cam) {
    subscriptions.Add(EventId::MyVehicleShots, {this, &RecoilCameraEffect::OnMyVehicleShots});
}

void RecoilCameraEffect::OnMyVehicleShots(EventId, EventInfo* info) {
    if (info->As<WeaponEvent>().shellType != GunShellInfo::ShellType::Usual) return;
    jolting.Stop();
    jolting = cam.StartRoutine(Jolt());
}

Routine RecoilCameraEffect::Jolt() {
    constexpr float kSeconds = 0.35f, kShareOfView = 0.028f, kRise = 0.12f;
    for (float time = 0; time < kSeconds; time += World::Current().DeltaTime()) {
        const float progress = time / kSeconds;
        // Climbs to 1 at 12% of the time, about 0.04 s, then falls back to 0. It is squared below,
        // so half the strength gives a quarter of the angle.
        const float strength = progress < kRise ? progress / kRise : (1 - progress) / (1 - kRise);
        // Upwards, by the same share of the picture when it is zoomed.
        cam.GetObject().SetLocalRotation(
            Quaternion::Euler(-kShareOfView * cam.fieldOfView * strength * strength, 0, 0));
        co_await NextFrame();
    }
    cam.GetObject().SetLocalRotation(Quaternion::Identity());
}
