// The land on which vehicles can drive, worked out when a scene is packed.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/Bytes.h"
#include "engine/content/Asset.h"

namespace engine {

/// As plain lists.
struct NavigationMeshData {
    /// A convex piece. Its edges are straight; inside the ground may rise and fall a little.
    struct Field {
        std::uint32_t firstCorner, cornerCount;
        std::uint32_t firstTriangle, triangleCount;
        std::int32_t area;
        Vector3 min, max;
    };
    struct Triangle {
        Vector3 corners[3];
    };

    static constexpr std::uint32_t kMaxCorners = 6;

    float radius = 0;  // of the vehicles: their middles stay that far from what stands
    std::vector<Field> fields;
    std::vector<Vector3> corners;          // clockwise seen from above
    std::vector<std::int32_t> neighbours;  // the field beyond the edge from each corner to the next, or -1
    std::vector<Triangle> ground;          // the true heights of the fields

    void Write(ByteWriter& packed) const;
    /// Throws when the bytes are damaged.
    static NavigationMeshData Read(std::span<const std::byte> packed);
};

class NavigationMesh : public Asset {
    ENGINE_CLASS(NavigationMesh)
public:
    NavigationMesh() = default;
    explicit NavigationMesh(NavigationMeshData land) : land(std::move(land)) {}
    const NavigationMeshData& Land() const { return land; }

private:
    NavigationMeshData land;
};

/// What the land is worked out from, in metres and degrees.
struct NavigationSettings {
    ENGINE_RECORD(NavigationSettings)
    float radius = 2, height = 3;    // of a vehicle
    float slope = 40, climb = 0.7f;  // the steepest ground and the highest step that it takes
    float cell = 0.5f;               // how finely the land is looked at
    float smallest = 100;            // square metres; smaller islands are left out
};

/// `areas` has the area of each triangle, -1 for ground that nobody may enter. Triangles count from their front.
/// Throws when nothing is left to drive on.
NavigationMeshData BuildNavigation(std::span<const NavigationMeshData::Triangle> triangles,
                               std::span<const int> areas, const NavigationSettings& rules);

}  // namespace engine
