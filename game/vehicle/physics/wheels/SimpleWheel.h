#pragma once

#include "game/vehicle/physics/PhysicObject.h"
#include "game/vehicle/physics/wheels/IWheel.h"

namespace VQ::Physics {

/// A wheel that only spins around its x axis.
class SimpleWheel : public PhysicObject, public IWheel {
    ENGINE_CLASS(SimpleWheel)
public:
    float Radius() const override { return radius; }
    bool IsOnTheGround() const override { return false; }
    void SetTorque(float distance) override;
    void Calculate() override;

private:
    float radius = 0.5f;
    float angularVelocity = 0;  // degrees still to turn
    float rotation = 0;
};

}  // namespace VQ::Physics
