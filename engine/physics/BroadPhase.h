// Finds colliders by their bounding boxes. Internal to engine/physics.
#pragma once

#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <array>

#include "engine/physics/BodyState.h"
#include "engine/physics/Queries.h"

namespace engine {

/// A dynamic AABB tree. A leaf is a body with all its colliders, or a collider without a body.
struct BroadPhaseTree {
    btDbvt nodes;
    int insertions = 0;  // since it was last rebuilt
};

class BroadPhase {
public:
    /// Inserts the collider, or follows a change of its box.
    void Update(ColliderState& collider);
    /// Follows a change of the boxes of its colliders, and sets its own.
    void Update(BodyState& body);
    /// Does nothing for one that is not in it. Call it before the collider leaves its body.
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
    enum TreeKind { kBodies, kStatic, kHuge, kTreeCount };
    std::array<BroadPhaseTree, kTreeCount> trees;

    /// Depth-first traversal: calls visit(collider) for the matching colliders whose boxes pass test(min, max).
    template <class Test, class Visit>
    void Traverse(LayerMask mask, Triggers triggers, const Test& test, const Visit& visit) const;
};

template <class Test, class Visit>
void BroadPhase::Traverse(LayerMask mask, Triggers triggers, const Test& test, const Visit& visit) const {
    const auto matches = [&](const ColliderState& collider) {
        return mask.Has(collider.Object().Layer()) &&
               !(triggers == Triggers::Ignore && collider.owner.IsTrigger());
    };
    const auto descend = [&](const auto& self, const btDbvtNode* node, const auto& visitLeaf) -> void {
        for (; node && test(ToFloat4(node->volume.Mins()), ToFloat4(node->volume.Maxs()));
             node = node->childs[1]) {
            if (node->isleaf()) return visitLeaf(node->data);
            self(self, node->childs[0], visitLeaf);
        }
    };
    descend(descend, trees[kBodies].nodes.m_root, [&](void* data) {
        for (ColliderState* collider : static_cast<BodyState*>(data)->colliders) {
            if (collider->inBroadPhase && matches(*collider) &&
                test(ToFloat4(collider->box.min), ToFloat4(collider->box.max)))
                visit(*collider);
        }
    });
    for (const TreeKind kind : {kStatic, kHuge}) {
        descend(descend, trees[kind].nodes.m_root, [&](void* data) {
            if (auto& collider = *static_cast<ColliderState*>(data); matches(collider)) visit(collider);
        });
    }
}

template <class Visit>
void BroadPhase::ForEachAlongRay(Vector3 origin, Vector3 direction, float radius, float distance,
                                 LayerMask mask, Triggers triggers, Visit&& visit) const {
    // The slab test, on all axes at once. Moving the origin has the effect of inflating the box.
    const Float4 inverse = ToFloat4(SlabRay(origin, direction).inverse);
    const Float4 fromMin = ToFloat4(origin) + radius, fromMax = ToFloat4(origin) - radius;
    const auto isEntered = [&](Float4 min, Float4 max) {
        const Float4 a = (min - fromMin) * inverse, b = (max - fromMax) * inverse;
        const Float4 enter = Min(a, b), leave = Max(a, b);
        return std::max({enter[0], enter[1], enter[2], 0.0f}) <=
               std::min({leave[0], leave[1], leave[2], distance});
    };
    Traverse(mask, triggers, isEntered, [&](const ColliderState& collider) { visit(collider, distance); });
}

template <class Visit>
void BroadPhase::ForEachIn(const Aabb& box, LayerMask mask, Triggers triggers, Visit&& visit) const {
    const Float4 min = ToFloat4(box.min), max = ToFloat4(box.max);
    const auto overlaps = [&](Float4 otherMin, Float4 otherMax) {
        return BoxesOverlap(min, max, otherMin, otherMax);
    };
    Traverse(mask, triggers, overlaps, visit);
}

}  // namespace engine
