// The navigation mesh: where vehicles can drive. It is baked when a scene is packed.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/Bytes.h"
#include "engine/content/Asset.h"

namespace engine {

/// The polygons and their detail mesh, as plain arrays.
struct NavigationMeshData {
    /// A convex polygon; its detail triangles give the exact height.
    struct Polygon {
        std::uint32_t firstVertex, vertexCount;
        std::uint32_t firstTriangle, triangleCount;
        std::int32_t area;
        Vector3 min, max;
    };
    struct Triangle {
        Vector3 vertices[3];
    };

    static constexpr std::uint32_t kMaxVertices = 6;

    float agentRadius = 0;  // the mesh keeps this far from obstacles
    std::vector<Polygon> polygons;
    std::vector<Vector3> vertices;         // clockwise seen from above
    std::vector<std::int32_t> neighbours;  // per edge, the adjacent polygon or -1
    std::vector<Triangle> detailTriangles;

    void Write(ByteWriter& packed) const;
    /// Throws when the bytes are damaged.
    static NavigationMeshData Read(std::span<const std::byte> packed);
};

class NavigationMesh : public Asset {
    ENGINE_CLASS(NavigationMesh)
public:
    NavigationMesh() = default;
    explicit NavigationMesh(NavigationMeshData data) : data(std::move(data)) {}
    const NavigationMeshData& Data() const { return data; }

private:
    NavigationMeshData data;
};

/// Bake settings, in metres and degrees.
struct NavigationSettings {
    ENGINE_RECORD(NavigationSettings)
    float radius = 2, height = 3;    // of a vehicle
    float slope = 40, climb = 0.7f;  // max slope and max step height
    float cell = 0.5f;               // voxel size
    float smallest = 100;            // square metres; smaller islands are left out
};

/// `areas` has the area of each triangle, -1 for unwalkable. Triangles are one-sided. Throws when nothing is
/// left to drive on.
NavigationMeshData BuildNavigation(std::span<const NavigationMeshData::Triangle> triangles,
                                   std::span<const int> areas, const NavigationSettings& settings);

}  // namespace engine
