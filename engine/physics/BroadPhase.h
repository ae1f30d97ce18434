// Finds colliders by their bounding boxes. Internal to engine/physics.
#pragma once

#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <array>

#include "engine/physics/BulletMath.h"
#include "engine/physics/ColliderState.h"
#include "engine/physics/Queries.h"

namespace engine {

/// A dynamic AABB tree.
struct BroadPhaseTree {
    btDbvt nodes;
    int insertions = 0;  // since it was last rebuilt
};

class BroadPhase {
public:
    /// Inserts the collider, or follows a change of its box.
    void Update(ColliderState& collider);
    /// Does nothing for one that is not in it.
    void Remove(ColliderState& collider);
    /// Rebuilds the trees that have had many insertions.
    void Optimize();

    /// Calls visit(collider, distance) for each collider whose AABB, inflated by `radius`, the ray enters
    /// before `distance`. The visitor may shorten the distance.
    template <class Visit>
    void ForEachAlongRay(Vector3 origin, Vector3 direction, float radius, float distance, LayerMask mask,
                         Triggers triggers, Visit&& visit) const;
    template <class Visit>
    void ForEachIn(const Aabb& box, LayerMask mask, Triggers triggers, Visit&& visit) const;

private:
    /// Apart, since moving leaves wear a tree down, and a huge one such as a terrain widens all its ancestors.
    enum TreeKind { kMoving, kStatic, kHuge, kTreeCount };
    std::array<BroadPhaseTree, kTreeCount> trees;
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
};

template <class Visit>
void BroadPhase::ForEachAlongRay(Vector3 origin, Vector3 direction, float radius, float distance,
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
void BroadPhase::ForEachIn(const Aabb& box, LayerMask mask, Triggers triggers, Visit&& visit) const {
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
