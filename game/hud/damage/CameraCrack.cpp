/*
 * Plays a particle effect while the own vehicle is low on armor. A hit that leaves the ratio above
 * 0 but below the threshold starts it, recovery above the threshold fades it out, and lost armor,
 * a respawn or the end of the battle removes it at once. Fading works on the tint of the materials
 * collected at creation. During a fade isPlaying stays true, so the routine has to be checked as
 * well to tell whether the effect is fully shown.
 */
#include "game/hud/damage/CameraCrack.h"

#include "engine/graphics/ParticleSystem.h"
#include "engine/scene/World.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"

ENGINE_MEMBERS(CameraCrack, engine::Component) {}

namespace {

const engine::PropertyName COLOR_PROPERTY_KEY("_TintColor");

float OwnArmorRatio() {
    const VehicleController* const vehicle = BattleController::MyVehicle();
    // The result 0 avoids a division by zero, and the callers treat it like a vehicle with no
    // armor left.
    if (!vehicle || vehicle->MaxArmor() <= 0) return 0;
    return static_cast<float>(vehicle->Armor()) / static_cast<float>(vehicle->MaxArmor());
}

}  // namespace

void CameraCrack::OnCreate() {
    particleSystem = GetObject().Get<engine::ParticleSystem>();
    GetInitialValues();
    subscriptions.Add(EventId::VehicleDamageApplied, {this, &CameraCrack::OnVehicleDamageApplied});
    subscriptions.Add(EventId::VehicleRespawned, {this, &CameraCrack::OnVehicleRespawned});
    subscriptions.Add(EventId::VehicleHealthChanged, {this, &CameraCrack::OnVehicleHealthChanged});
    subscriptions.Add(EventId::BattleEnd, {this, &CameraCrack::OnBattleEnd});
}

void CameraCrack::GetInitialValues() {
    for (engine::Renderer* renderer : GetObject().GetAllInChildren<engine::Renderer>(true)) {
        // The shared material is only inspected for its shader; the tint is later changed on the
        // renderer's own material.
        const auto& material = renderer->SharedMaterial();
        if (material && material->Shader()->Name().find(DISTORTION_SHADER_NAME) != std::string::npos)
            materials.push_back(renderer->OwnMaterial());
    }
    // The first material's tint serves as the full color for all of them. With no match,
    // SetOpacity has nothing to loop over.
    if (materials.empty())
        engine::LogError("Initial values not found!");
    else
        initialColor = materials.front()->GetColor(COLOR_PROPERTY_KEY);
}

void CameraCrack::Play() {
    // Ends a running fade, which would otherwise go on darkening the restarted effect.
    Disappear();
    isPlaying = true;
    particleSystem->Play();
}

void CameraCrack::Disappear() {
    disappearingRoutine.Stop();
    particleSystem->Stop(true, true);
    // A fade ends near black, so the full tint is restored here for the next Play.
    SetOpacity(1);
    isPlaying = false;
}

void CameraCrack::DisappearSmoothly() {
    // Further health changes during a fade must not start it again from full opacity.
    if (!disappearingRoutine.IsRunning()) disappearingRoutine = StartRoutine(Fade());
}

engine::Routine CameraCrack::Fade() {
    // The step is scaled by the frame time, so the fade lasts about 1 / DISAPPEAING_SPEED seconds
    // at any frame rate; a speed of 0.5 would take two seconds.
    for (float opacity = 1; opacity > 0;
         opacity -= DISAPPEAING_SPEED * engine::World::Current().DeltaTime()) {
        SetOpacity(opacity);
        co_await engine::NextFrame();
    }
    Disappear();
}

// The shader is additive, so black is invisible.
void CameraCrack::SetOpacity(float value) {
    for (const auto& material : materials)
        material->SetColor(COLOR_PROPERTY_KEY, Lerp(engine::Color::Black(), initialColor, value));
}

void CameraCrack::OnVehicleDamageApplied(EventId, EventInfo* info) {
    if (info->As<DamageReport>().victimId != BattleController::MyPlayerId()) return;
    const float ratio = OwnArmorRatio();
    // A fading effect counts as not shown, so a new hit brings it back at full strength, while one
    // in full view is not restarted.
    const bool isShown = isPlaying && !disappearingRoutine.IsRunning();
    if (ratio > 0 && ratio < HEALTH_RATIO_THRESHOLD && !isShown) Play();
}

void CameraCrack::OnVehicleHealthChanged(EventId, EventInfo* info) {
    if (!isPlaying || info->As<ArmorEvent>().playerId != BattleController::MyPlayerId()) return;
    const float ratio = OwnArmorRatio();
    // A ratio above 0 and up to the threshold itself changes nothing here, so the effect goes on.
    if (ratio > HEALTH_RATIO_THRESHOLD)
        DisappearSmoothly();
    else if (ratio <= 0)
        Disappear();
}

void CameraCrack::OnVehicleRespawned(EventId, EventInfo* info) {
    if (info->As<PlayerEvent>().playerId == BattleController::MyPlayerId()) Disappear();
}

/// The camera leaves the vehicle.
void CameraCrack::OnBattleEnd(EventId, EventInfo*) {
    Disappear();
}
