#pragma once

#include "game/app/Dispatcher.h"
#include "game/hud/Widgets.h"

/// Flashes the image of its object when the own vehicle is hit.
class DamageEffectScreen : public engine::Component {
    ENGINE_CLASS(DamageEffectScreen)
protected:
    void OnCreate() override;
    void OnFrame() override;

private:
    void OnVehicleDamageApplied(EventId, EventInfo* info);

    float fadeSpeed = 0.5f;  // opacity per second

    Dispatcher::Subscriptions subscriptions;
    engine::Handle<engine::UIImage> image;
    engine::Color initialColor, color;
};
