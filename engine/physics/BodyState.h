// What the simulation keeps of a rigid body. Internal to engine/physics.
#pragma once

#include <BulletDynamics/Dynamics/btRigidBody.h>

#include "engine/physics/BulletMath.h"
#include "engine/physics/ColliderState.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/TriangleCache.h"

namespace engine {

struct BodyState {
    explicit BodyState(RigidBody& owner);

    RigidBody& owner;
    btRigidBody bullet;  // positioned at the centre of mass
    std::vector<ColliderState*> colliders;
    Aabb box;                    // around those of them that are in the broad phase
    btDbvtNode* leaf = nullptr;  // set while there are any
    TriangleCache nearbyTriangles;
    Vector3 position, lastPosition, shownPosition;
    Quaternion rotation, lastRotation, shownRotation;
    std::uint32_t transformVersion = 0;
    Vector3 center;           // of mass, in the object's space
    Vector3 offset;           // the same as a world-space offset from its position
    bool running = false;     // part of the simulation
    bool massChanged = true;  // the mass properties need recomputing
    bool moved = true;        // needs a broad-phase query even while asleep
    bool asleep = false;
    float restSeconds = 0;     // seconds since it last moved noticeably
    bool shownBehind = false;  // the object shows an interpolated pose
    int island = 0;            // union-find parent, as an index into the body list

    SceneObject& Object() const { return owner.GetObject(); }
    bool IsDynamic() const { return !owner.IsKinematic(); }
    bool IsActive() const { return IsDynamic() && !asleep; }
    void WakeUp();
    /// Copies this pose to the library's body.
    void SyncBulletBody();
    void UpdateMass();
    /// Writes the object's transform without treating that as an external move.
    void Show(Vector3 at, Quaternion turned);
    /// Applies a transform that other code wrote to the object.
    void ReadTransform();
    /// Reads the colliders' shapes and transforms from the scene; returns whether any of them changed.
    bool ReadColliders();
    /// Moves the colliders to where this pose puts them.
    void PlaceColliders();
    /// Moves there without sweeping or interpolation.
    void Teleport(Vector3 newPosition, Quaternion newRotation);
};

}  // namespace engine
