#pragma once

#include "game/vehicle/physics/PhysicObject.h"
#include "game/vehicle/physics/wheels/IWheel.h"

/// A tank's ground check: counts the solid colliders that overlap the trigger on its object.
///
/// The count survives a reset. Physics reports every contact that ends, also at a death or a teleport, while a
/// contact that lasts through a respawn is not reported again.
class TriggerWheel : public VQ::Physics::PhysicObject, public VQ::Physics::IWheel {
    ENGINE_CLASS(TriggerWheel)
public:
    float Radius() const override { return 0; }
    bool IsOnTheGround() const override { return contactsCount > 0; }
    void Calculate() override {}

    void OnTriggerEnter(engine::Collider& other) override;
    void OnTriggerLeave(engine::Collider& other) override;

private:
    int contactsCount = 0;
};
