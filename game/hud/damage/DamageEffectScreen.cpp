/*
 * A hit on the own player restores the image's starting colour and switches the object on; OnFrame
 * then takes alpha away until none is left and switches it off again. A new hit during the fade
 * starts it over.
 */
#include "game/hud/damage/DamageEffectScreen.h"

#include "engine/interface/UIImage.h"
#include "engine/scene/World.h"
#include "game/battle/BattleController.h"
#include "game/weapons/DamageEvent.h"

ENGINE_MEMBERS(DamageEffectScreen, engine::Component) {
    members.Field("fadeSpeed", &DamageEffectScreen::fadeSpeed);
}

void DamageEffectScreen::OnCreate() {
    image = GetObject().Get<engine::UIImage>();
    initialColor = image->GetColor();
    subscriptions.Add(EventId::VehicleDamageApplied, {this, &DamageEffectScreen::OnVehicleDamageApplied});
    GetObject().SetActive(false);
    image->SetEnabled(true);
}

void DamageEffectScreen::OnFrame() {
    color.a = std::max(color.a - fadeSpeed * engine::World::Current().DeltaTime(), 0.f);
    image->SetColor(color);
    if (color.a <= 0) GetObject().SetActive(false);
}

void DamageEffectScreen::OnVehicleDamageApplied(EventId, EventInfo* info) {
    // The object itself is off between flashes, so the parent tells whether it may be shown.
    if (!GetObject().Parent()->IsActiveInTree() ||
        info->As<DamageReport>().victimId != BattleController::MyPlayerId())
        return;
    color = initialColor;
    image->SetColor(color);
    GetObject().SetActive(true);
}
