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

    /// Depth-first traversal: calls visit(collider) for the matching leaves whose boxes pass `test`.
    template <class Test, class Visit>
    void Traverse(LayerMask mask, Triggers triggers, const Test& test, const Visit& visit) const;
};

template <class Test, class Visit>
void BroadPhase::Traverse(LayerMask mask, Triggers triggers, const Test& test, const Visit& visit) const {
    const auto descend = [&](const auto& self, const btDbvtNode* node) -> void {
        for (; test(node->volume); node = node->childs[1]) {
            if (node->isinternal()) {
                self(self, node->childs[0]);
                continue;
            }
            ColliderState& collider = *static_cast<ColliderState*>(node->data);
            if (mask.Has(collider.Object().Layer()) &&
                !(triggers == Triggers::Ignore && collider.owner.IsTrigger()))
                visit(collider);
            return;
        }
    };
    for (const BroadPhaseTree& tree : trees) {
        if (tree.nodes.m_root) descend(descend, tree.nodes.m_root);
    }
}

template <class Visit>
void BroadPhase::ForEachAlongRay(Vector3 origin, Vector3 direction, float radius, float distance,
                                 LayerMask mask, Triggers triggers, Visit&& visit) const {
    // The slab test, on all axes at once. Moving the origin has the effect of inflating the box.
    const Float4 inverse = ToFloat4(SlabRay(origin, direction).inverse);
    const Float4 fromMin = ToFloat4(origin) + radius, fromMax = ToFloat4(origin) - radius;
    const auto isEntered = [&](const btDbvtVolume& box) {
        const Float4 a = (ToFloat4(box.Mins()) - fromMin) * inverse,
                     b = (ToFloat4(box.Maxs()) - fromMax) * inverse;
        const Float4 enter = a < b ? a : b, leave = a < b ? b : a;
        return std::max({enter[0], enter[1], enter[2], 0.0f}) <=
               std::min({leave[0], leave[1], leave[2], distance});
    };
    Traverse(mask, triggers, isEntered, [&](const ColliderState& collider) { visit(collider, distance); });
}

template <class Visit>
void BroadPhase::ForEachIn(const Aabb& box, LayerMask mask, Triggers triggers, Visit&& visit) const {
    const Float4 min = ToFloat4(box.min), max = ToFloat4(box.max);
    const auto overlaps = [&](const btDbvtVolume& other) {
        const auto onAxis = (ToFloat4(other.Mins()) <= max) & (ToFloat4(other.Maxs()) >= min);
        return (onAxis[0] & onAxis[1] & onAxis[2]) != 0;
    };
    Traverse(mask, triggers, overlaps, visit);
}

}  // namespace engine
