// The physics world: all running bodies and colliders, and the step. Internal to engine/physics.
//
// The library provides the constraint solver and the broad phase's dynamic AABB tree; the narrow phase and
// the contact events are ours, per collider.
#pragma once

#include <array>
#include <deque>

#include "engine/physics/BroadPhase.h"
#include "engine/physics/Pair.h"
#include "engine/physics/Solver.h"
#include "engine/scene/World.h"

namespace engine {

class Joint;

class Simulation : public Object {
public:
    /// That of the current World, made when it is first needed.
    static Simulation& Current();
    /// The same, once all changed shapes are made.
    static const Simulation& ForQueries();
    ~Simulation() override;

    void Add(BodyState& body);
    void Remove(BodyState& body);
    void Add(ColliderState& collider);
    /// Ends its contacts and sends the leave events immediately.
    void Remove(ColliderState& collider);
    /// The same for a collider that stays: it is out of the broad phase until BroadPhase::Update.
    void TakeOut(ColliderState& collider);
    void EndPairs(ColliderState& collider);
    void RemakeShape(ColliderState& collider) { changed.push_back(&collider); }
    /// Adds the body's colliders to the broad phase or removes them, following its collision flag.
    void SwitchCollisions(BodyState& body);
    /// Reassigns the colliders of this subtree to their bodies.
    void FindBodies(const SceneObject& top);
    void FindBody(ColliderState& collider);
    void Add(Joint& joint) { joints.push_back(&joint); }
    void Remove(Joint& joint) { std::erase(joints, &joint); }

    /// The nearest non-trigger hit that this collider could collide with, ignoring its own body.
    std::optional<RayHit> CastRayFor(const Collider& collider, Vector3 origin, Vector3 direction,
                                     float distance) const;

    BroadPhase broadPhase;
    btContactSolverInfo solverInfo;
    Vector3 gravity{0, -9.81f, 0};
    std::array<std::uint32_t, 32> layers;  // the layer collision matrix

private:
    Simulation();
    void OnStepBegins();
    void OnSimulate();
    void OnStepsDone();
    void OnWorldEnded();

    bool CanCollide(const ColliderState& a, const ColliderState& b) const;
    void RemakeShapes();
    void ReadTransforms();
    void FindPairs();
    void FindCandidates(const Aabb& box, const BodyState* except);
    /// Among the candidates.
    void FindPairsOf(ColliderState& collider);
    void UpdatePairs();
    /// The collider as the narrow phase needs it for a test against `other`.
    PlacedShape Against(const ColliderState& collider, const ColliderState& other);
    void UpdateContacts(Pair& pair);
    void FindIslands();
    void Solve();
    void Move(BodyState& body);
    float SweepDistance(const BodyState& body, Vector3 motion) const;
    void BreakJoints();
    void NotifyContacts();
    void End(Pair& pair);

    std::vector<BodyState*> bodies;
    std::vector<ColliderState*> loose;    // colliders without a body
    std::vector<ColliderState*> changed;  // their shapes
    std::vector<ColliderState*> strays;   // no longer descendants of their body
    std::vector<Joint*> joints;
    std::vector<ColliderState*> candidates;  // of one broad-phase query
    std::uint32_t step = 1;

    std::deque<Pair> pairMemory;
    std::vector<Pair*> pairs, freePairs;
    std::vector<Contact> contacts;
    TriangleCache looseTriangles;  // for colliders without a body
    std::vector<char> islandAwake;

    btRigidBody ground;  // stands in for everything static or kinematic
    Solver solver;
    std::vector<btCollisionObject*> solvedBodies;
    std::vector<btPersistentManifold*> solvedManifolds;
    std::vector<btTypedConstraint*> solvedJoints;
};

}  // namespace engine
