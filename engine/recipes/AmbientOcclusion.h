// How much of the sky reaches each place of a model: baked, so that it costs nothing when it is drawn.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

class AmbientOcclusionBaker {
public:
    /// Triangles as three corners each. What is farther than `reach` metres does not count.
    AmbientOcclusionBaker(std::vector<Vector3> triangles, float reach);
    /// 0 (closed in) to 1 (nothing near).
    float At(Vector3 place, Vector3 normal) const;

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
