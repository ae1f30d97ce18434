/*
 * Shows where hits on the own vehicle come from. For each relevant damage report the manager takes
 * a hidden indicator, or copies the template if none is free, and starts it with Init. Then all
 * indicators are asked to make room for the new one. An active arrow keeps turning towards its
 * attacker, and hiding its object is what makes it available again.
 */
#include "game/hud/damage/AttackDirectionIndicator.h"

#include <cmath>
#include <numbers>

#include "engine/interface/Label.h"
#include "engine/interface/UIRect.h"
#include "game/battle/BattleController.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"

using engine::Quaternion;

ENGINE_MEMBERS(AttackDirectionIndicator, engine::Component) {
    members.Required("lblDamage", &AttackDirectionIndicator::lblDamage);
}

void AttackDirectionIndicator::Init(VehicleController& attacker, int damage) {
    victimTransform = BattleController::MyVehicle()->Turret();
    attackerTransform = attacker.ShotPoint();
    lblDamage->SetText(std::to_string(damage));
    // Row 0 gives an offset of 0 in any direction, so this can come before the arrow is turned.
    PlaceDamage(0);
    GetObject().SetRotation(Quaternion::Identity());
    // Has to precede OnFrame, which disables the component again if a transform is missing.
    SetEnabled(true);
    // Turns the arrow before it is shown. The manager also compares directions right after Init,
    // so the rotation must be up to date by then.
    OnFrame();
    GetObject().SetActive(true);
}

void AttackDirectionIndicator::MakeRoomFor(const AttackDirectionIndicator& newer) {
    const float kSameSide = std::cos(20 * engine::kRadians);
    // The dot product of the two up vectors is the cosine of the angle between the arrows. Arrows
    // at 10 and 25 degrees are 15 apart, and cos 15 = 0.97 exceeds cos 20 = 0.94, so the older
    // number moves one row out.
    if (this != &newer && !IsAvailable() && Dot(GetObject().Up(), newer.GetObject().Up()) > kSameSide)
        PlaceDamage(row + 1);
}

void AttackDirectionIndicator::PlaceDamage(int newRow) {
    constexpr int kRows = 2;
    // A number is wider than it is high, so the step between rows grows from 30 for a vertical
    // arrow to 56 for a horizontal one. At 30 degrees from vertical, x is 0.5 and the step is 43.
    constexpr float kWidth = 56, kHeight = 30;  // of three digits
    // Hits from ahead are listed upwards, and must not reach the notices at the top.
    const float distance = engine::Lerp(kHeight, kWidth, std::abs(GetObject().Up().x));
    row = newRow;
    // Rows 0 and 1 are visible. A number pushed to row 2 disappears while its arrow stays, until
    // Init puts it back in row 0.
    lblDamage->GetObject().SetActive(row < kRows);
    engine::UIRect::Of(lblDamage->GetObject())->SetAnchoredPosition({0, static_cast<float>(row) * distance});
}

void AttackDirectionIndicator::Hide() {
    GetObject().SetActive(false);
}

bool AttackDirectionIndicator::IsAvailable() const {
    return !GetObject().IsActive();
}

void AttackDirectionIndicator::OnFrame() {
    // Once either transform is gone, the arrow keeps its last direction and stops updating.
    if (!attackerTransform || !victimTransform) {
        SetEnabled(false);
        return;
    }
    const engine::Vector3 direction = victimTransform->PointToLocal(attackerTransform->Position());
    const float bearing = std::atan2(direction.x, direction.z) * 180 / std::numbers::pi_v<float>;
    GetObject().SetRotation(Quaternion::Euler(0, 0, -bearing));
    // Set after the arrow's own rotation, so that the number stays upright whichever way the arrow
    // points.
    lblDamage->GetObject().SetRotation(Quaternion::Identity());
}

ENGINE_MEMBERS(AttackDirectionIndicatorsManager, engine::Component) {
    members.Field("preloadedSize", &AttackDirectionIndicatorsManager::preloadedSize);
    members.Required("indicatorTemplate", &AttackDirectionIndicatorsManager::indicatorTemplate);
}

void AttackDirectionIndicatorsManager::OnCreate() {
    using Self = AttackDirectionIndicatorsManager;
    for (int i = 0; i < preloadedSize; ++i)
        CreateIndicator();
    subscriptions.Add(EventId::VehicleDamageApplied, {this, &Self::DetermineAtackDirectrion});
    subscriptions.Add(EventId::MyVehicleRespawned, {this, &Self::OnMyVehicleRespawned});
}

AttackDirectionIndicator& AttackDirectionIndicatorsManager::CreateIndicator() {
    auto& indicator = *indicatorTemplate.Asset()->Copy().Place(&GetObject()).Get<AttackDirectionIndicator>();
    // A new indicator is hidden at once, so that preloaded ones count as available.
    indicator.Hide();
    return *indicators.emplace_back(indicator);
}

AttackDirectionIndicator& AttackDirectionIndicatorsManager::GetAvailibleIndicator() {
    for (const auto& indicator : indicators) {
        if (indicator->IsAvailable()) return *indicator;
    }
    return CreateIndicator();
}

void AttackDirectionIndicatorsManager::DetermineAtackDirectrion(EventId, EventInfo* info) {
    const auto report = info->As<DamageReport>();
    const VehicleController* const victim = BattleController::MyVehicle();
    if (!GetObject().IsActiveInTree() || !victim || report.victimId != victim->PlayerId() ||
        !victim->IsAvailable())
        return;
    VehicleController* const attacker = BattleController::vehicles->TryGetVehicle(report.attackerId);
    if (!attacker || attacker == victim) return;  // his own mine has no direction
    AttackDirectionIndicator& latest = GetAvailibleIndicator();
    latest.Init(*attacker, report.damage);
    for (const auto& indicator : indicators)
        indicator->MakeRoomFor(latest);
}

void AttackDirectionIndicatorsManager::OnMyVehicleRespawned(EventId, EventInfo*) {
    for (const auto& indicator : indicators)
        indicator->Hide();
}
