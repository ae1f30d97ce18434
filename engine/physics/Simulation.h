// The physics world: all running bodies and colliders, and the step. Internal to engine/physics.
//
// The library provides the constraint solver and the broad phase's dynamic AABB tree; the narrow phase and
// the contact events are ours, per collider.
#pragma once

#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>
#include <BulletDynamics/ConstraintSolver/btSequentialImpulseConstraintSolver.h>
#include <BulletDynamics/Dynamics/btRigidBody.h>
#include <array>
#include <deque>

#include "engine/physics/Collider.h"
#include "engine/physics/Queries.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/Shape.h"
#include "engine/scene/World.h"

namespace engine {

struct BodyState;
class Joint;

inline btVector3 ToBullet(Vector3 v) {
    return {v.x, v.y, v.z};
}
inline Vector3 FromBullet(const btVector3& v) {
    return {v.x(), v.y(), v.z()};
}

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
};

/// A dynamic AABB tree.
struct BroadPhaseTree {
    btDbvt nodes;
    int insertions = 0;  // since it was last rebuilt
};

struct ColliderState {
    explicit ColliderState(Collider& owner) : owner(owner) {}

    Collider& owner;
    BodyState* body = nullptr;
    Shape shape;
    Vector3 scale;   // of the object when the shape was made
    Vector3 center;  // the shape's centre and rotation in the object's space
    Quaternion localRotation;
    std::uint32_t transformVersion = 0;  // 0 for none yet
    Pose pose;                           // in the world
    Pose local;                          // relative to the body
    Aabb box;
    btDbvtNode* leaf = nullptr;      // set while it is in the broad phase
    BroadPhaseTree* tree = nullptr;  // that holds the leaf
    bool running = false;            // part of the simulation
    bool shapeChanged = true;        // it must be made again
    bool moved = true;               // needs a broad-phase query although no moving body owns it
    std::uint32_t searched = 0;      // the step that did so last
    std::vector<Pair*> pairs;

    SceneObject& Object() const { return owner.GetObject(); }
    bool IsDynamic() const;
    /// Rebuilds the shape if it is dirty.
    void UpdateShape();
    /// The object's current pose.
    Pose ScenePose() const;
    /// Reads shape and transform from the scene; returns whether anything changed.
    bool Update();
};

struct BodyState {
    explicit BodyState(RigidBody& owner);

    RigidBody& owner;
    btRigidBody bullet;  // positioned at the centre of mass
    std::vector<ColliderState*> colliders;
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
    /// Moves there without sweeping or interpolation.
    void Teleport(Vector3 newPosition, Quaternion newRotation);
};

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
    /// The same for a collider that stays: it is out of the broad phase until UpdateBox.
    void TakeOut(ColliderState& collider);
    void EndPairs(ColliderState& collider);
    void RemakeShape(ColliderState& collider) { changed.push_back(&collider); }
    void UpdateBox(ColliderState& collider);
    /// Adds the body's colliders to the broad phase or removes them, following its collision flag.
    void SwitchCollisions(BodyState& body);
    /// Reassigns the colliders of this subtree to their bodies.
    void FindBodies(const SceneObject& top);
    void FindBody(ColliderState& collider);
    void Add(Joint& joint) { joints.push_back(&joint); }
    void Remove(Joint& joint) { std::erase(joints, &joint); }

    /// Calls visit(collider, distance) for each collider whose AABB, inflated by `radius`, the ray enters
    /// before `distance`. The visitor may shorten the distance.
    template <class Visit>
    void ForEachAlongRay(Vector3 origin, Vector3 direction, float radius, float distance, LayerMask mask,
                         Triggers triggers, Visit&& visit) const;
    template <class Visit>
    void ForEachIn(const Aabb& box, LayerMask mask, Triggers triggers, Visit&& visit) const;

    /// The nearest non-trigger hit that this collider could collide with, ignoring its own body.
    std::optional<RayHit> CastRayFor(const Collider& collider, Vector3 origin, Vector3 direction,
                                     float distance) const;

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
    void UpdateContacts(Pair& pair);
    void KeepContacts(Pair& pair);
    void FindIslands();
    void Solve();
    void Move(BodyState& body);
    float SweepDistance(const BodyState& body, Vector3 motion) const;
    void BreakJoints();
    enum class ContactPhase { Enter, Stay, Leave };
    void NotifyContacts();
    void Notify(const Pair& pair, ContactPhase phase);
    void End(Pair& pair);

    std::vector<BodyState*> bodies;
    std::vector<ColliderState*> loose;    // colliders without a body
    std::vector<ColliderState*> changed;  // their shapes
    std::vector<ColliderState*> strays;   // no longer descendants of their body
    std::vector<Joint*> joints;
    /// Apart, since moving leaves wear a tree down, and a huge one such as a terrain widens all its ancestors.
    enum TreeKind { kMoving, kStatic, kHuge, kTreeCount };
    std::array<BroadPhaseTree, kTreeCount> trees;
    std::vector<ColliderState*> candidates;  // of one broad-phase query
    struct PendingNode {
        const btDbvtNode* node;
        float distance;
    };
    mutable std::vector<PendingNode> waiting;
    /// The nodes that a traversal still has to visit. Traversals may be nested.
    class TraversalStack {
    public:
        explicit TraversalStack(std::vector<PendingNode>& memory) : memory(memory), base(memory.size()) {}
        ~TraversalStack() { memory.resize(base); }
        bool IsEmpty() const { return memory.size() == base; }
        void Add(const PendingNode& node) { memory.push_back(node); }
        PendingNode Take() {
            const PendingNode last = memory.back();
            memory.pop_back();
            return last;
        }

    private:
        std::vector<PendingNode>& memory;
        const std::size_t base;
    };
    std::uint32_t step = 1;

    std::deque<Pair> pairMemory;
    std::vector<Pair*> pairs, freePairs;
    std::vector<Contact> contacts;
    std::vector<char> islandAwake;

    btRigidBody ground;  // stands in for everything static or kinematic
    btSequentialImpulseConstraintSolver solver;
    std::vector<btCollisionObject*> solvedBodies;
    std::vector<btPersistentManifold*> solvedManifolds;
    std::vector<btTypedConstraint*> solvedJoints;
};

template <class Visit>
void Simulation::ForEachAlongRay(Vector3 origin, Vector3 direction, float radius, float distance,
                                 LayerMask mask, Triggers triggers, Visit&& visit) const {
    const SlabRay ray(origin, direction);
    const Vector3 grown = Vector3::One() * radius;
    const auto enter = [&](const btDbvtNode* node) {
        return PendingNode{node, ray.Enter(FromBullet(node->volume.Mins()) - grown,
                                           FromBullet(node->volume.Maxs()) + grown, distance)};
    };
    TraversalStack list(waiting);
    for (const BroadPhaseTree& tree : trees) {
        if (tree.nodes.m_root) list.Add(enter(tree.nodes.m_root));
    }
    while (!list.IsEmpty()) {
        const PendingNode next = list.Take();
        if (next.distance > distance || next.distance == INFINITY) continue;
        if (next.node->isinternal()) {
            PendingNode near = enter(next.node->childs[0]), far = enter(next.node->childs[1]);
            if (far.distance < near.distance) std::swap(near, far);
            if (far.distance < INFINITY) list.Add(far);
            if (near.distance < INFINITY) list.Add(near);
            continue;
        }
        const ColliderState& collider = *static_cast<const ColliderState*>(next.node->data);
        if (mask.Has(collider.Object().Layer()) &&
            !(triggers == Triggers::Ignore && collider.owner.IsTrigger()))
            visit(collider, distance);
    }
}

template <class Visit>
void Simulation::ForEachIn(const Aabb& box, LayerMask mask, Triggers triggers, Visit&& visit) const {
    TraversalStack list(waiting);
    for (const BroadPhaseTree& tree : trees) {
        if (tree.nodes.m_root) list.Add({tree.nodes.m_root, 0});
    }
    while (!list.IsEmpty()) {
        const btDbvtNode& node = *list.Take().node;
        if (!box.Overlaps({FromBullet(node.volume.Mins()), FromBullet(node.volume.Maxs())})) continue;
        if (node.isinternal()) {
            list.Add({node.childs[1], 0});
            list.Add({node.childs[0], 0});
            continue;
        }
        ColliderState& collider = *static_cast<ColliderState*>(node.data);
        if (mask.Has(collider.Object().Layer()) &&
            !(triggers == Triggers::Ignore && collider.owner.IsTrigger()) && box.Overlaps(collider.box))
            visit(collider);
    }
}

}  // namespace engine
