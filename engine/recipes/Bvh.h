// Ray casting against a triangle soup, for baking.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

/// A bounding volume hierarchy. Triangles are hit from both sides.
class Bvh {
public:
    struct Hit {
        std::size_t triangle;  // in the order in which they were given
        float distance;
    };

    /// Takes three vertices per triangle.
    explicit Bvh(const std::vector<Vector3>& vertices);

    std::optional<Hit> Nearest(const Ray& ray, float maxDistance) const {
        return Cast(ray, maxDistance, false);
    }
    /// Faster, since it stops at the first hit.
    bool IsOccluded(const Ray& ray, float maxDistance) const {
        return Cast(ray, maxDistance, true).has_value();
    }

private:
    struct Triangle {
        Vector3 origin, edge1, edge2;
        std::uint32_t index;

        /// Moeller-Trumbore: the distance along the ray, or infinity.
        float Intersect(const Ray& ray) const;
    };
    struct Node {
        Vector3 min, max;
        std::uint32_t first,
            count;  // triangles of a leaf; else `first` is the right child, and the left one follows
    };
    std::uint32_t Build(std::uint32_t first, std::uint32_t count, int depth);
    std::optional<Hit> Cast(const Ray& ray, float maxDistance, bool anyHit) const;

    std::vector<Triangle> triangles;  // in the order of the leaves
    std::vector<Node> nodes;
};

}  // namespace engine
