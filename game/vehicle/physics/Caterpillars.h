// Tracks are not simulated: their texture scrolls with the vehicle's speed.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "game/vehicle/physics/PhysicObject.h"

namespace engine {
class Material;
class Renderer;
}  // namespace engine

class Wheel;

namespace VQ::Physics::Caterpillars {

class ICaterpillar {
public:
    virtual ~ICaterpillar() = default;
    /// The vehicle's forward speed and its yaw rate in radians per second.
    virtual void SetCaterpillar(float speed, float angularSpeed) = 0;

protected:
    /// Below this forward speed the tracks show the turning instead.
    static constexpr float kTurnOnTheSpotSpeed = 0.4f;
};

}  // namespace VQ::Physics::Caterpillars

namespace VQ::Physics::CaterpillarExtensions {
void SetAll(std::span<Caterpillars::ICaterpillar* const> caterpillars, float speed, float angularSpeed);
}

namespace VQ::Physics::Tracks {

/// One track: scrolls "_BaseMap" of its renderer's own material, and bends it around the road wheels of its side where
/// those move.
class TankCaterpillar : public PhysicObject, public Caterpillars::ICaterpillar {
    ENGINE_CLASS(TankCaterpillar)
public:
    void SetCaterpillar(float speed, float angularSpeed) override;
    void Calculate() override;
    void UpdateView(float deltaTime) override;

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    void FollowWheels();

    static constexpr float UV_BOUNDS = 50;  // the offset wraps here, which keeps its precision

    float textureOffsetScale = 0;  // texture repeats per unit travelled
    float turningGain = 2;         // track speed for each radian per second; negative for the right track

    std::vector<engine::Handle<Wheel>> roadWheels;  // those with a moving suspension, from the rear
    std::shared_ptr<engine::Material> cachedMaterial;
    float trackSpeed = 0, angSpeed = 0;
    float uvPos = 0;
};

}  // namespace VQ::Physics::Tracks

/// Both tracks with their road wheels. It scrolls "_BaseTex" of the shared materials, so every vehicle that uses
/// those shows the motion.
class CaterpillarMotion : public VQ::Physics::PhysicObject, public VQ::Physics::Caterpillars::ICaterpillar {
    ENGINE_CLASS(CaterpillarMotion)
public:
    void SetCaterpillar(float speed, float angularSpeed) override;
    void Calculate() override {}

protected:
    void OnCreate() override;

private:
    struct Side {
        std::vector<engine::Handle<engine::SceneObject>> wheelTransforms;
        float trackPos = 0;
    };

    void Advance(Side& side, const engine::Renderer& track, float speed) const;

    engine::Handle<engine::Renderer> caterpillarLeft, caterpillarRight;
    engine::Handle<engine::SceneObject> wheelsLeft, wheelsRight;  // all objects below them spin
    bool perpendicular = false;                                   // scrolls along u instead of v
    float trackSpinSpeed = 0.4f;                                  // texture repeats per unit travelled
    float turningGain = 4;
    float wheelSpinSpeed = 80;  // degrees per unit travelled

    Side left, right;
};
