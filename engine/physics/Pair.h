// Two colliders that may touch, and their contacts. Internal to engine/physics.
#pragma once

#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>
#include <array>

#include "engine/physics/BodyState.h"

namespace engine {

constexpr float kContactMargin = 0.02f;  // speculative contacts are created this far apart
constexpr float kTouching = 0.005f;      // allowed penetration at rest

enum class ContactPhase { Enter, Stay, Leave };

/// A broad-phase pair: two colliders whose AABBs overlap.
struct Pair {
    ColliderState *a, *b;
    BodyState *bodyA, *bodyB;  // theirs when it began
    std::uint32_t seen;        // the last step that found them overlapping; 0 once they have parted
    bool isTrigger, touching;
    bool notified, notifying;  // the enter event was sent, or is being sent
    bool ended;                // one of them was removed
    Vector3 approach;          // velocity of b relative to a, before the solver ran
    /// Separate manifolds for floor, wall and the like, since the library keeps only four points in each.
    std::array<btPersistentManifold, 3> manifolds;
    int manifoldCount = 0;

    /// Manifold reduction: for each contact direction, keeps the deepest point and those farthest from it.
    /// Reorders `contacts`. `ground` stands in for a side that is not dynamic, and `erp` is the share of a
    /// penetration that the solver removes in one step.
    void KeepContacts(std::span<Contact> contacts, btRigidBody& ground, float erp);
    /// Sends the trigger or collision event to the objects of both colliders and of their bodies.
    void Notify(ContactPhase phase) const;
};

}  // namespace engine
