/*
 * Turns a vehicle's health and engine state into particle effects. The base class holds what is
 * shared: the vehicle, the copied dust systems and the event subscriptions. Each derived OnStart
 * decides by graphics quality what to create, and FollowCondition then runs the derived
 * ApplyDamageEffects at once and again on later events about this vehicle. Engine events go to
 * OnEngineStateChanged, which starts exhaust and dust, and stops dust, for the main vehicle only.
 */
#include "game/render/effects/VehicleEffectsController.h"

#include "engine/base/Log.h"
#include "engine/content/Template.h"
#include "engine/graphics/ParticleSystem.h"
#include "game/battle/BattleEvents.h"
#include "game/render/effects/MapParticles.h"
#include "game/render/effects/ParticleSystemWrapper.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/VehicleStateDispatcher.h"

using namespace engine;

namespace {

// Both limits are inclusive and smoke does not give way to fire: at a ratio of 0.2 both are shown.
constexpr float FIRE_START_HEALTH_RATIO_THRESHOLD = 0.25f, SMOKE_START_HEALTH_RATIO_THRESHOLD = 0.5f;
constexpr Color FIRE_START_COLOR = Color::Black(), FIRE_FINAL_COLOR = {1, 0.47f, 0, 1};
constexpr Color SMOKE_START_COLOR = {0.35f, 0.35f, 0.35f, 1}, SMOKE_FINAL_COLOR = Color::Black();

// Play runs on each call for a shown effect, even if it was shown before. A hidden effect still
// takes the colour.
void Show(const Handle<ParticleSystemWrapper>& effect, bool isShown, Color color) {
    if (!effect) return;
    effect->SetChildrenColor(color);
    effect->GetObject().SetActive(isShown);
    if (isShown) effect->Play();
}

}  // namespace

ENGINE_MEMBERS(VehicleEffectsControllerBase, engine::Component) {
    members.Field("vehicleController", &VehicleEffectsControllerBase::vehicleController);
    members.Field("startEffect", &VehicleEffectsControllerBase::startEffect);
    members.Field("dustEffectPoints", &VehicleEffectsControllerBase::dustEffectPoints);
    members.OptionalService(&VehicleEffectsControllerBase::settings);
    members.OptionalService(&VehicleEffectsControllerBase::mapParticles);
}

void VehicleEffectsControllerBase::OnCreate() {
    if (!vehicleController) vehicleController = GetObject().Get<VehicleController>();
}

GraphicsLevel VehicleEffectsControllerBase::Quality() const {
    return settings ? settings->GraphicsLevel() : GraphicsLevel::UltraQuality;
}

// The armour is converted before the division, since integers would give 0 for a vehicle with any
// damage. A maximum of 0 counts as full health, so such a vehicle shows no effect whose threshold
// is below 1.
float VehicleEffectsControllerBase::HealthRatio() const {
    const int maxArmor = vehicleController->MaxArmor();
    return maxArmor > 0 ? static_cast<float>(vehicleController->Armor()) / static_cast<float>(maxArmor) : 1;
}

// Both checks come before the first copy, so a failure leaves dustEffects as it was. Without dust
// points it still succeeds. Each call appends, so it must run only once for a vehicle.
bool VehicleEffectsControllerBase::CreateDustEffects() {
    if (!mapParticles) {
        LogError("MapParticles not found!");
        return false;
    }
    const TemplateOf<ParticleSystem>& dust = mapParticles->GroundDustVL();
    if (!dust) {
        LogError("The effect GroundDustVL is not assigned!");
        return false;
    }
    for (const Handle<SceneObject>& point : dustEffectPoints)
        dustEffects.push_back(dust.Asset()->Copy().Place(point.Get()).Get<ParticleSystem>());
    return true;
}

void VehicleEffectsControllerBase::StopDust() {
    for (const Handle<ParticleSystem>& dust : dustEffects) {
        if (dust) dust->Stop();
    }
}

void VehicleEffectsControllerBase::FollowCondition() {
    using V = VehicleEffectsControllerBase;
    // Applied once without an event, because the vehicle may already be damaged when it starts.
    ApplyDamageEffects();
    subscriptions.Add(EventId::VehicleHealthChanged, {this, &V::OnConditionChanged});
    // The armour of another player's vehicle is known before it comes into play.
    subscriptions.Add(EventId::VehicleAvailabilityChanged, {this, &V::OnConditionChanged});
}

/// Both events name the vehicle first.
void VehicleEffectsControllerBase::OnConditionChanged(EventId, EventInfo* info) {
    if (info->IntAt(0) == vehicleController->PlayerId()) ApplyDamageEffects();
}

// Idle stops the dust and then leaves at the acceleration check. Other states that are not an
// acceleration leave the dust as it is.
void VehicleEffectsControllerBase::OnEngineStateChanged(EventId, EventInfo* info) {
    const auto change = info->As<EngineEvent>();
    if (change.playerId != vehicleController->PlayerId() || !vehicleController->IsMain()) return;
    const EngineState state = change.state;
    if (state == EngineState::Idle) StopDust();
    if (state != EngineState::ForwardAcceleration && state != EngineState::BackwardAcceleration) return;
    // Acceleration events can repeat, so effects that are already running are not started again.
    if (startEffect && !startEffect->IsPlaying() && PlaysStartEffect()) startEffect->Play();
    for (const Handle<ParticleSystem>& dust : dustEffects) {
        if (dust && !dust->IsEmitting()) dust->Play();
    }
}

ENGINE_MEMBERS(VehicleEffectsController::DamageEffect) {
    members.Field("name", &DamageEffect::name);
    members.Field("damageEffect", &DamageEffect::damageEffect);
    members.Field("startColor", &DamageEffect::startColor);
    members.Field("endColor", &DamageEffect::endColor);
    members.Field("healthRatioTreshold", &DamageEffect::healthRatioTreshold);
}

ENGINE_MEMBERS(VehicleEffectsController, VehicleEffectsControllerBase) {
    members.Field("damageEffects", &VehicleEffectsController::damageEffects);
    members.Field("dustEffectMinQualityLevel", &VehicleEffectsController::dustEffectMinQualityLevel);
    members.Field("damageEffectsMinQualityLevel", &VehicleEffectsController::damageEffectsMinQualityLevel);
}

void VehicleEffectsController::OnStart() {
    // The order of the tests matters: the dust is copied, and its absence logged, only for a main
    // vehicle at sufficient quality. Engine events are followed only if that succeeds, so the
    // start effect depends on it too.
    if (Quality() >= dustEffectMinQualityLevel && vehicleController->IsMain() && CreateDustEffects()) {
        subscriptions.Add(EventId::EngineStateChanged,
                          {this, &VehicleEffectsController::OnEngineStateChanged});
        subscriptions.Add(EventId::VehicleKilled, {this, &VehicleEffectsController::OnVehicleKilled});
    }
    // Hiding comes before the quality check, so that the effects stay hidden when the method
    // returns early.
    for (const DamageEffect& effect : damageEffects)
        Show(effect.damageEffect, false, effect.startColor);
    if (Quality() <= damageEffectsMinQualityLevel) return;
    FollowCondition();
}

void VehicleEffectsController::ApplyDamageEffects() {
    const float ratio = HealthRatio();
    for (const DamageEffect& effect : damageEffects) {
        // The ratio runs from endColor at 0 to startColor at 1. An effect with a threshold of 0.5
        // therefore first appears halfway between the two colours, not in startColor.
        Show(effect.damageEffect, !vehicleController->IsExploded() && ratio <= effect.healthRatioTreshold,
             Lerp(effect.endColor, effect.startColor, ratio));
    }
}

void VehicleEffectsController::OnVehicleKilled(EventId, EventInfo* info) {
    if (info->As<KillEvent>().victimId == vehicleController->PlayerId()) StopDust();
}

ENGINE_MEMBERS(VehicleEffectsControllerVL, VehicleEffectsControllerBase) {
    members.Field("fireEffect", &VehicleEffectsControllerVL::fireEffect);
    members.Field("smokeEffect", &VehicleEffectsControllerVL::smokeEffect);
}

void VehicleEffectsControllerVL::OnStart() {
    // The result is not needed: without dust, the engine events still play the start effect and
    // loop over an empty list.
    if (Quality() >= GraphicsLevel::NormalQuality) CreateDustEffects();
    FollowCondition();
    subscriptions.Add(EventId::EngineStateChanged, {this, &VehicleEffectsControllerVL::OnEngineStateChanged});
}

void VehicleEffectsControllerVL::ApplyDamageEffects() {
    const float ratio = HealthRatio();
    const bool isAllowed = !vehicleController->IsExploded() && Quality() >= GraphicsLevel::NormalQuality;
    // At a ratio of 0.25 the fire appears with three quarters of its final colour, red 0.75 and
    // green about 0.35, and reaches the full colour at 0.
    Show(fireEffect, isAllowed && ratio <= FIRE_START_HEALTH_RATIO_THRESHOLD,
         Lerp(FIRE_FINAL_COLOR, FIRE_START_COLOR, ratio));
    Show(smokeEffect, isAllowed && ratio <= SMOKE_START_HEALTH_RATIO_THRESHOLD,
         Lerp(SMOKE_FINAL_COLOR, SMOKE_START_COLOR, ratio));
}
