// Bakes ambient occlusion by casting rays against a BVH of the model.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

class AmbientOcclusionBaker {
public:
    /// Takes three vertices per triangle. Occluders farther than `reach` metres are ignored.
    AmbientOcclusionBaker(std::vector<Vector3> triangles, float reach);
    /// 0 (fully occluded) to 1 (unoccluded).
    float At(Vector3 position, Vector3 normal) const;

private:
    struct Node {
        Vector3 min, max;
        std::uint32_t first, count;  // triangles of a leaf; else `first` is the right child, the left follows
    };
    std::uint32_t Build(std::uint32_t first, std::uint32_t count);
    bool IsHit(Vector3 from, Vector3 direction) const;

    std::vector<Vector3> triangles;
    std::vector<std::uint32_t> order;
    std::vector<Node> nodes;
    float reach;
};

}  // namespace engine
