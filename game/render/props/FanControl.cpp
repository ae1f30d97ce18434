/*
 * Turns the first child a little each frame, by an angle in proportion to the time passed, beside
 * an optional particle effect that is copied in at the start. Without children it switches itself
 * off, since OnFrame needs the blades.
 */
#include "game/render/props/FanControl.h"

#include "engine/content/Template.h"
#include "engine/scene/World.h"

using namespace engine;

ENGINE_MEMBERS(FanControl, engine::Component) {
    members.Field("speed", &FanControl::speed);
    members.Field("particleSystemTemplate", &FanControl::particleSystemTemplate);
}

void FanControl::OnStart() {
    if (GetObject().ChildCount() == 0) return SetEnabled(false);
    blades = GetObject().Children().front();
    if (!particleSystemTemplate) return;
    NewTree particles = particleSystemTemplate->Copy();
    particles.Root().SetLocalPosition({});
    particles.Root().SetLocalRotation(blades->LocalRotation());
    particles.Place(&GetObject());
}

void FanControl::OnFrame() {
    const Quaternion step = Quaternion::AngleAxis(speed * World::Current().DeltaTime(), Vector3::Right());
    // Normalizing keeps rounding errors from building up over many frames.
    blades->SetLocalRotation(Normalized(blades->LocalRotation() * step));
}
