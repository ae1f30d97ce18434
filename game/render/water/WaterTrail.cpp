/*
 * Places a copy of the map's trail under its object on start, then moves and fades it each frame
 * by how far the object is below the water plane.
 */
#include "game/render/water/WaterTrail.h"

#include "engine/scene/World.h"
#include "game/render/RenderQuality.h"
#include "game/render/effects/MapParticles.h"
#include "game/render/effects/ParticleSystemWrapper.h"
#include "game/render/water/WaterPlane.h"

using namespace engine;

ENGINE_MEMBERS(WaterTrail, engine::Component) {
    members.Field("fullDepth", &WaterTrail::fullDepth);
    members.OptionalService(&WaterTrail::mapParticles);
}

void WaterTrail::OnStart() {
    constexpr int kMinQuality = 2;
    if (mapParticles && mapParticles->WaterTrail() && RenderQualityLevel() >= kMinQuality)
        water = World::Current().Find<WaterSystem::WaterPlane>();
    // Also reached when the map has no trail or the quality is too low, as the search is then
    // skipped.
    if (!water) return SetEnabled(false);
    trail = mapParticles->WaterTrail().Asset()->Copy().Place(&GetObject()).Get<ParticleSystemWrapper>();
}

void WaterTrail::OnFrame() {
    if (!water || !trail) return;
    const Vector3 position = GetObject().Position();
    const float surface = water->GetObject().Position().y, depth = surface - position.y;
    if (depth > 0) trail->GetObject().SetPosition({position.x, surface, position.z});
    // A depth of 0.15 with the default full depth of 0.3 gives an alpha of 0.5; above the surface
    // it is 0.
    trail->SetChildrenAlpha(Clamp01(depth / fullDepth));
    trail->SetEmission(depth > 0);
}
