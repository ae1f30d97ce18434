/*
 * Holds two bodies together with a Bullet constraint that is created when the solver first asks
 * for it, and again after the partner changes. The constraint writes its force into the link's
 * feedback, which BreakIfPulled compares with the limit.
 */
#include "engine/physics/Joint.h"

#include <BulletDynamics/ConstraintSolver/btFixedConstraint.h>

#include "engine/physics/Simulation.h"

ENGINE_MEMBERS(engine::Joint, engine::Component) {
    members.Field("connected", &engine::Joint::connected);
    members.Field("breakForce", &engine::Joint::breakForce);
}

namespace engine {

// Bullet keeps a pointer to feedback, so a Link has to stay at one address. The frame in the other
// body is the present relative pose, so the weld starts without error.
struct Joint::Link {
    Link(btRigidBody& own, btRigidBody& other)
        : constraint(own, other, btTransform::getIdentity(),
                     other.getCenterOfMassTransform().inverse() * own.getCenterOfMassTransform()) {
        constraint.setJointFeedback(&feedback);
    }
    btFixedConstraint constraint;
    btJointFeedback feedback = {};
};

// Defined here because unique_ptr needs the complete Link to delete it.
Joint::Joint() = default;
Joint::~Joint() = default;

void Joint::SetConnected(RigidBody* body) {
    connected = body;
    link.reset();
}

void Joint::OnEnable() {
    Simulation::Current().Add(*this);
}
void Joint::OnDisable() {
    Simulation::Current().Remove(*this);
    link.reset();
    for (BodyState* body : {Own(), Other()}) {
        if (body) body->WakeUp();
    }
}

BodyState* Joint::Own() const {
    auto* body = GetObject().Get<RigidBody>();
    return body && body->IsRunning() ? body->state.get() : nullptr;
}
BodyState* Joint::Other() const {
    RigidBody* body = connected.Get();
    return body && body->IsRunning() ? body->state.get() : nullptr;
}

btTypedConstraint* Joint::Constraint(btRigidBody& ground) {
    BodyState *own = Own(), *other = Other();
    // An unset handle means the world, while a set one without a running body means there is
    // nothing to hold.
    if (!own || (!other && !connected.IsUnset())) {
        link.reset();  // the connected body was destroyed
        return nullptr;
    }
    btRigidBody& held = other ? other->bullet : ground;
    if (!link || &link->constraint.getRigidBodyB() != &held) link = std::make_unique<Link>(own->bullet, held);
    // The link outlives sleep, so the welded pose doesn't drift.
    return own->IsActive() || (other && other->IsActive()) ? &link->constraint : nullptr;
}

void Joint::BreakIfPulled() {
    if (!link) return;
    const float force = link->feedback.m_appliedForceBodyA.length();
    // A NaN force fails the comparison too, and the joint stays.
    if (!(force > breakForce)) return;
    SceneObject& object = GetObject();
    Destroy();
    SetEnabled(false);
    object.Notify(&Component::OnJointBreak, force);
}

}  // namespace engine
