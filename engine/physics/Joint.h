// Holds two bodies together until too much pulls at them.
#pragma once

#include <memory>

#include "engine/physics/RigidBody.h"

class btRigidBody;
class btTypedConstraint;

namespace engine {

struct BodyState;

/// Fixes the body of this object to another one, or to the world, as they stand when the joint is switched
/// on. The two don't collide with each other.
class Joint : public Component {
    ENGINE_CLASS(Joint)
public:
    Joint();
    ~Joint() override;

    /// None for the world.
    RigidBody* Connected() const { return connected.Get(); }
    void SetConnected(RigidBody* body);
    /// In newtons. Beyond it the joint breaks: its object is told (OnJointBreak), and the joint is destroyed.
    float BreakForce() const { return breakForce; }
    void SetBreakForce(float force) { breakForce = force; }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Simulation;
    BodyState* Own() const;
    BodyState* Other() const;
    /// For the solver; null while neither side moves.
    btTypedConstraint* Constraint(btRigidBody& ground);
    void BreakIfPulled();

    Handle<RigidBody> connected;
    float breakForce = INFINITY;
    struct Link;
    std::unique_ptr<Link> link;
};

}  // namespace engine
