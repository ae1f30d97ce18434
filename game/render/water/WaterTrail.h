#pragma once

#include "engine/scene/SceneObject.h"

class MapParticles;
class ParticleSystemWrapper;
namespace WaterSystem {
class WaterPlane;
}

/// On a vehicle: shows the map's water trail on the surface around it while it wades, the stronger the deeper. Like
/// dust, it needs the normal quality level.
class WaterTrail : public engine::Component {
    ENGINE_CLASS(WaterTrail)
protected:
    void OnStart() override;
    void OnFrame() override;

private:
    float fullDepth = 0.3f;  // metres of water at which the trail is opaque
    MapParticles* mapParticles = nullptr;
    engine::Handle<WaterSystem::WaterPlane> water;
    engine::Handle<ParticleSystemWrapper> trail;
};
