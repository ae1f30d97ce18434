#include "engine/physics/BroadPhase.h"

#include <span>
#include <utility>

namespace engine {

namespace {

constexpr float kLeafMargin = 0.5f;  // fattened AABBs, so that the tree changes less often
constexpr float kHugeDiagonal = 60;

btDbvtVolume VolumeOf(const Aabb& box) {
    return btDbvtVolume::FromMM(ToBullet(box.min), ToBullet(box.max));
}

void Collect(btDbvtNode* node, std::vector<btDbvtNode*>& leaves, std::vector<btDbvtNode*>& branches) {
    if (node->isleaf()) return leaves.push_back(node);
    branches.push_back(node);
    for (btDbvtNode* child : node->childs)
        Collect(child, leaves, branches);
}

/// Builds a subtree top-down by median splits along the longest axis, out of the spare `branches`.
btDbvtNode* Build(std::span<btDbvtNode*> leaves, std::vector<btDbvtNode*>& branches) {
    if (leaves.size() == 1) return leaves[0];
    Aabb centers;
    for (const btDbvtNode* leaf : leaves)
        centers.Include(FromBullet(leaf->volume.Center()));
    const int axis = ToBullet(centers.max - centers.min).maxAxis();
    const std::size_t middle = leaves.size() / 2;
    std::ranges::nth_element(leaves, leaves.begin() + middle, {},
                             [axis](const btDbvtNode* leaf) { return leaf->volume.Center()[axis]; });
    btDbvtNode* const branch = branches.back();
    branches.pop_back();
    branch->childs[0] = Build(leaves.first(middle), branches);
    branch->childs[1] = Build(leaves.subspan(middle), branches);
    branch->childs[0]->parent = branch->childs[1]->parent = branch;
    Merge(branch->childs[0]->volume, branch->childs[1]->volume, branch->volume);
    return branch;
}

/// The library's own rebuild splits along the best balanced axis. On a flat map that is often the vertical
/// one, which leaves both halves as wide as the map.
void Rebuild(btDbvt& tree) {
    if (!tree.m_root) return;
    std::vector<btDbvtNode*> leaves, branches;
    Collect(tree.m_root, leaves, branches);
    tree.m_root = Build(leaves, branches);
    tree.m_root->parent = nullptr;
}

}  // namespace

void BroadPhase::Update(ColliderState& collider) {
    collider.inBroadPhase = true;
    if (collider.body) return Update(*collider.body);
    btDbvtVolume volume = VolumeOf(collider.box);
    if (collider.leaf) return collider.tree->nodes.update(collider.leaf, volume);
    collider.tree = &trees[Distance(collider.box.min, collider.box.max) < kHugeDiagonal ? kStatic : kHuge];
    collider.leaf = collider.tree->nodes.insert(volume, &collider);
    ++collider.tree->insertions;
}

void BroadPhase::Update(BodyState& body) {
    body.box = {};
    for (const ColliderState* collider : body.colliders) {
        if (collider->inBroadPhase) body.box.Include(collider->box);
    }
    BroadPhaseTree& tree = trees[kBodies];
    if (std::ranges::none_of(body.colliders, &ColliderState::inBroadPhase)) {
        if (body.leaf) tree.nodes.remove(std::exchange(body.leaf, nullptr));
        return;
    }
    if (body.leaf && body.leaf->volume.Contain(VolumeOf(body.box))) return;
    btDbvtVolume volume = VolumeOf(body.box.Expanded(kLeafMargin));
    if (body.leaf) return tree.nodes.update(body.leaf, volume);
    body.leaf = tree.nodes.insert(volume, &body);
    ++tree.insertions;
}

void BroadPhase::Remove(ColliderState& collider) {
    if (!std::exchange(collider.inBroadPhase, false)) return;
    if (collider.body) return Update(*collider.body);
    collider.tree->nodes.remove(std::exchange(collider.leaf, nullptr));
}

void BroadPhase::Optimize() {
    for (BroadPhaseTree& tree : trees) {
        if (tree.insertions <= 32) continue;
        Rebuild(tree.nodes);
        tree.insertions = 0;
    }
}

}  // namespace engine
