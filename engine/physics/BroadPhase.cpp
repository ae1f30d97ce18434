#include "engine/physics/BroadPhase.h"

#include <utility>

namespace engine {

namespace {

constexpr float kLeafMargin = 0.3f;  // fattened AABBs, so that the tree changes less often

}  // namespace

void BroadPhase::Update(ColliderState& collider) {
    const Aabb box = collider.body ? collider.box.Expanded(kLeafMargin) : collider.box;
    btDbvtVolume volume = btDbvtVolume::FromMM(ToBullet(box.min), ToBullet(box.max));
    if (!collider.leaf) {
        constexpr float kHugeDiagonal = 60;
        collider.tree = &trees[collider.body                                ? kMoving
                               : Distance(box.min, box.max) < kHugeDiagonal ? kStatic
                                                                            : kHuge];
        collider.leaf = collider.tree->nodes.insert(volume, &collider);
        ++collider.tree->insertions;
    } else if (!collider.leaf->volume.Contain(
                   btDbvtVolume::FromMM(ToBullet(collider.box.min), ToBullet(collider.box.max)))) {
        collider.tree->nodes.update(collider.leaf, volume);
    }
}

void BroadPhase::Remove(ColliderState& collider) {
    if (collider.leaf) collider.tree->nodes.remove(std::exchange(collider.leaf, nullptr));
}

void BroadPhase::Optimize() {
    for (BroadPhaseTree& tree : trees) {
        if (tree.insertions <= 32) continue;
        tree.nodes.optimizeTopDown(2);
        tree.insertions = 0;
    }
}

}  // namespace engine
