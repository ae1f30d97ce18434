#pragma once

#include "game/vehicle/physics/PhysicObject.h"

namespace VQ::Physics {

/// A loose part, such as a mudguard or a box, that follows its parent's motion on a damped spring.
class SimpleSpring : public PhysicObject {
    ENGINE_CLASS(SimpleSpring)
public:
    void Calculate() override;
    void UpdateView(float deltaTime) override;
    void ResetObject() override;

protected:
    void OnCreate() override;

    engine::Vector3 force;  // the part's velocity

private:
    float tension = 0, damping = 0;
    engine::Vector3 forceMultiplier = engine::Vector3::One();  // share of the parent's motion, per axis
    float maxLength = 0;                                       // max offset from rest, per axis

    engine::Vector3 parentOldPos;
    engine::Vector3 initialLocalPos, oldLocalPosition, currentLocalPos;
};

/// Bends by the spring's velocity instead of moving.
class SimpleAntenna : public SimpleSpring {
    ENGINE_CLASS(SimpleAntenna)
public:
    void UpdateView(float deltaTime) override;
    void ResetObject() override;

private:
    float smoothness = 0.5f;  // share of the way per frame
};

}  // namespace VQ::Physics
