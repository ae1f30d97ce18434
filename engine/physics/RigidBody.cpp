/*
 * Connects the scene component to its BodyState, which holds the Bullet body. Setters refuse
 * values that are not finite, store the setting or pass it to Bullet, and wake the body where the
 * change has to be simulated. Changes of mass or centre only raise `massChanged`; while the body
 * runs, UpdateMass is called before a method here needs the result. Poses come from the scene
 * object until the body runs, and from the simulation after that.
 */
#include "engine/physics/RigidBody.h"

#include "engine/base/Log.h"
#include "engine/physics/Simulation.h"

ENGINE_MEMBERS(engine::RigidBody, engine::Component) {
    using engine::RigidBody;
    members.Field("mass", &RigidBody::mass);
    members.Field("kinematic", &RigidBody::kinematic);
    members.Field("collisionsOn", &RigidBody::collisionsOn);
    members.Field("interpolated", &RigidBody::interpolated);
    members.Field("detection", &RigidBody::detection);
    members.Property("Velocity", &RigidBody::Velocity, &RigidBody::SetVelocity);
    members.Property("Kinematic", &RigidBody::IsKinematic, &RigidBody::SetKinematic);
}

namespace engine {

RigidBody::RigidBody() : state(std::make_unique<BodyState>(*this)) {}
RigidBody::~RigidBody() = default;

void RigidBody::OnEnable() {
    // The negation also catches NaN.
    if (!(mass > 0)) {
        LogError("{0}: a mass of {1} is impossible, it is 1 now", GetObject().Path(), mass);
        mass = 1;
    }
    Simulation& simulation = Simulation::Current();
    simulation.Add(*state);
    simulation.FindBodies(GetObject());
}

void RigidBody::OnDisable() {
    Simulation::Current().Remove(*state);
}

/// Logs only the first invalid value: code that writes one usually does so every step.
bool RigidBody::Accepts(Vector3 value, const char* what) {
    if (IsFinite(value)) return true;
    // One flag serves all setters: after a bad velocity was logged, a bad force is still refused,
    // but silently.
    if (!std::exchange(complained, true))
        LogError("{0}: a {1} that is not a number is ignored", GetObject().Path(), what);
    return false;
}

Vector3 RigidBody::Velocity() const {
    return FromBullet(state->bullet.getLinearVelocity());
}
void RigidBody::SetVelocity(Vector3 velocity) {
    if (!Accepts(velocity, "velocity")) return;
    // Writing zero does not wake a sleeping body, so code that stops it every step lets it sleep.
    if (state->asleep && velocity != Vector3()) state->WakeUp();
    state->bullet.setLinearVelocity(ToBullet(velocity));
}
Vector3 RigidBody::AngularVelocity() const {
    return FromBullet(state->bullet.getAngularVelocity());
}
void RigidBody::SetAngularVelocity(Vector3 velocity) {
    if (!Accepts(velocity, "angular velocity")) return;
    if (state->asleep && velocity != Vector3()) state->WakeUp();
    state->bullet.setAngularVelocity(ToBullet(velocity));
}

Vector3 RigidBody::Position() const {
    if (!state->running) return GetObject().Position();
    state->ReadTransform();
    return state->position;
}
Quaternion RigidBody::Rotation() const {
    if (!state->running) return GetObject().Rotation();
    state->ReadTransform();
    return state->rotation;
}
void RigidBody::SetPosition(Vector3 position) {
    SetPose(position, Rotation());
}
void RigidBody::SetRotation(Quaternion rotation) {
    SetPose(Position(), rotation);
}
void RigidBody::SetPose(Vector3 position, Quaternion rotation) {
    // Accepts takes three numbers, so z and w are added: if either is NaN or infinite, the sum is
    // not finite.
    if (!Accepts(position, "position") ||
        !Accepts({rotation.x, rotation.y, rotation.z + rotation.w}, "rotation"))
        return;
    GetObject().SetPose(position, rotation);
    if (state->running) state->Teleport(position, rotation);
}

void RigidBody::SetMass(float value) {
    // Zero, negative and NaN masses are dropped without a message; an infinite one reaches
    // Accepts.
    if (!(value > 0) || !Accepts({value, 0, 0}, "mass")) return;
    mass = value;
    state->massChanged = true;
}
Vector3 RigidBody::CenterOfMass() const {
    // Without this, the computed centre could date from before the last change.
    if (state->massChanged && state->running) state->UpdateMass();
    return ownCenterOfMass ? centerOfMass : state->center;
}
void RigidBody::SetCenterOfMass(Vector3 center) {
    if (!Accepts(center, "centre of mass")) return;
    centerOfMass = center;
    ownCenterOfMass = true;
    state->massChanged = true;
}
Vector3 RigidBody::WorldCenterOfMass() const {
    // Scale, then rotation, then translation: a centre of (0, 1, 0) at scale 2 on an unrotated
    // body at (5, 0, 0) lies at (5, 2, 0).
    return Position() + Rotation() * Scale(CenterOfMass(), GetObject().WorldScale());
}

void RigidBody::SetKinematic(bool on) {
    if (kinematic == on) return;
    kinematic = on;
    state->moved = state->massChanged = true;
    // Forces gathered before the switch must not act after it, in either direction.
    state->bullet.clearForces();
    if (on) {
        state->bullet.setLinearVelocity({0, 0, 0});
        state->bullet.setAngularVelocity({0, 0, 0});
    }
    state->WakeUp();
}
void RigidBody::SetCollisionsOn(bool on) {
    if (collisionsOn == on) return;
    collisionsOn = on;
    if (state->running) Simulation::Current().SwitchCollisions(*state);
}
void RigidBody::SetMaxDepenetrationSpeed(float value) {
    maxDepenetrationSpeed = std::max(value, 0.0f);
}
bool RigidBody::IsSleeping() const {
    return state->asleep;
}

void RigidBody::AddForce(Vector3 force, ForceMode mode) {
    AddForceAt(force, WorldCenterOfMass(), mode);
}

void RigidBody::AddForceAt(Vector3 force, Vector3 worldPoint, ForceMode mode) {
    if (kinematic || !Accepts(force, "force") || !Accepts(worldPoint, "point of a force")) return;
    if (state->massChanged && state->running) state->UpdateMass();
    // Bullet divides by the mass, so multiplying by it first cancels it: a change of 3 m/s on 4 kg
    // becomes an impulse of 12, which gives 3 m/s again.
    if (mode == ForceMode::VelocityChange || mode == ForceMode::Acceleration) force *= mass;
    const btVector3 offset = ToBullet(worldPoint - WorldCenterOfMass());
    // Bullet gathers forces until the step but applies an impulse to the velocity at once.
    if (mode == ForceMode::Force || mode == ForceMode::Acceleration)
        state->bullet.applyForce(ToBullet(force), offset);
    else
        state->bullet.applyImpulse(ToBullet(force), offset);
    state->WakeUp();
}

void RigidBody::AddExplosionForce(float force, Vector3 center, float radius, float upward, ForceMode mode) {
    const Vector3 middle = WorldCenterOfMass();
    // Starts with the centre of mass as the point to push, then moves to the nearest collider
    // surface, if one is closer. The shrinking distance is the limit for the next collider. A
    // centre inside a collider gives distance 0 and full strength.
    SurfacePoint hit{middle, {}, Distance(middle, center)};
    for (const ColliderState* collider : state->colliders) {
        SurfacePoint nearest;
        if (!collider->owner.IsTrigger() &&
            collider->shape.FindNearest(collider->pose, center, hit.distance, nearest))
            hit = {nearest.distance > 0 ? nearest.point : center, {}, std::max(nearest.distance, 0.0f)};
    }
    // Falls off linearly: with a force of 100, a radius of 5 and a surface 2 away, the strength is
    // 0.6 and the push 60. At the radius and beyond nothing happens.
    const float strength = radius > 0 ? 1 - hit.distance / radius : 1;
    if (strength <= 0) return;
    // There is no direction if the pushed point coincides with the lowered centre; the push then
    // goes straight up.
    const Vector3 away = Normalized(hit.point - (center - Vector3::Up() * upward));
    AddForceAt((away == Vector3() ? Vector3::Up() : away) * (force * strength), hit.point, mode);
}

}  // namespace engine
