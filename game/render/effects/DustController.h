#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

class MapParticles;
class VehicleController;

/// Raises a burst of the map's ground dust each time the hull starts to rock.
class DustController : public engine::Component {
    ENGINE_CLASS(DustController)
public:
    void OnCollisionEnter(const engine::Collision& collision) override;

protected:
    void OnCreate() override;
    void OnFrame() override;

private:
    int maxParticleSystems = 1;
    float angularVelocityThreshold = 0.5f;  // radians per second
    engine::Handle<VehicleController> vehicleController;
    MapParticles* mapParticles = nullptr;
    std::vector<engine::Vector3> groundContacts;  // of the last collision that began
    bool isDusting = false;
};
