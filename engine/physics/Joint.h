// A breakable fixed joint.
#pragma once

#include <memory>

#include "engine/physics/RigidBody.h"

class btRigidBody;
class btTypedConstraint;

namespace engine {

struct BodyState;

/// Welds this object's body to another body, or to the world, in the relative pose they have when the joint
/// is enabled. The two don't collide with each other.
class Joint : public Component {
    ENGINE_CLASS(Joint)
public:
    Joint();
    ~Joint() override;

    /// None for the world.
    RigidBody* Connected() const { return connected.Get(); }
    void SetConnected(RigidBody* body);
    /// In newtons. Above it the joint breaks: its object gets OnJointBreak, and the joint is destroyed.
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
