#include <cmath>
#include <memory>
#include <recastnavigation/Recast.h>

#include "engine/navigation/NavigationMesh.h"

ENGINE_MEMBERS(engine::NavigationSettings) {
    using engine::NavigationSettings;
    members.Field("radius", &NavigationSettings::radius);
    members.Field("height", &NavigationSettings::height);
    members.Field("slope", &NavigationSettings::slope);
    members.Field("climb", &NavigationSettings::climb);
    members.Field("cell", &NavigationSettings::cell);
    members.Field("smallest", &NavigationSettings::smallest);
}

namespace engine {
namespace {

template <class T, void (*Free)(T*)>
struct Freer {
    void operator()(T* object) const { Free(object); }
};
template <class T, void (*Free)(T*)>
using Owned = std::unique_ptr<T, Freer<T, Free>>;

void Check(bool done) {
    if (!done) throw Error("the navigation mesh can't be worked out from this land");
}

/// Converts the library's polygon mesh into our arrays.
NavigationMeshData LandOf(const rcPolyMesh& mesh, const rcPolyMeshDetail& detail,
                          const NavigationSettings& rules) {
    NavigationMeshData land;
    land.radius = rules.radius;
    for (int i = 0; i < mesh.npolys; ++i) {
        const unsigned short* const polygon = mesh.polys + i * 2 * mesh.nvp;
        NavigationMeshData::Field field = {};
        field.firstCorner = static_cast<std::uint32_t>(land.corners.size());
        field.area = mesh.areas[i] - 1;
        std::vector<Vector3> corners;
        std::vector<std::int32_t> neighbours;
        for (int k = 0; k < mesh.nvp && polygon[k] != RC_MESH_NULL_IDX; ++k) {
            const unsigned short* const v = mesh.verts + polygon[k] * 3;
            corners.push_back({mesh.bmin[0] + v[0] * mesh.cs, mesh.bmin[1] + v[1] * mesh.ch,
                               mesh.bmin[2] + v[2] * mesh.cs});
            const unsigned short beyond = polygon[mesh.nvp + k];
            neighbours.push_back(beyond == RC_MESH_NULL_IDX || beyond & 0x8000 ? -1 : beyond);
        }
        field.cornerCount = static_cast<std::uint32_t>(corners.size());
        const auto turn = Cross(corners[1] - corners[0], corners[2] - corners[0]).y;
        for (std::size_t k = 0; k < corners.size(); ++k) {
            // Reversing the winding must keep each edge's neighbour.
            const std::size_t at = turn >= 0 ? k : corners.size() - 1 - k;
            land.corners.push_back(corners[at]);
            land.neighbours.push_back(turn >= 0 ? neighbours[at]
                                                : neighbours[(at + corners.size() - 1) % corners.size()]);
        }

        const unsigned int* const part = detail.meshes + i * 4;
        field.firstTriangle = static_cast<std::uint32_t>(land.ground.size());
        field.triangleCount = part[3];
        field.min = Vector3::One() * INFINITY;
        field.max = -field.min;
        for (unsigned int t = 0; t < part[3]; ++t) {
            NavigationMeshData::Triangle triangle;
            for (int k = 0; k < 3; ++k) {
                const float* const v = detail.verts + (part[0] + detail.tris[(part[2] + t) * 4 + k]) * 3;
                const Vector3 vertex = {v[0], v[1], v[2]};
                triangle.corners[k] = vertex;
                field.min = {std::min(field.min.x, vertex.x), std::min(field.min.y, vertex.y),
                             std::min(field.min.z, vertex.z)};
                field.max = {std::max(field.max.x, vertex.x), std::max(field.max.y, vertex.y),
                             std::max(field.max.z, vertex.z)};
            }
            land.ground.push_back(triangle);
        }
        land.fields.push_back(field);
    }
    return land;
}

}  // namespace

NavigationMeshData BuildNavigation(std::span<const NavigationMeshData::Triangle> triangles,
                                   std::span<const int> areas, const NavigationSettings& rules) {
    if (triangles.empty()) throw Error("there is no ground to drive on");
    const auto* const corners = &triangles[0].corners[0].x;
    const int count = static_cast<int>(triangles.size());
    rcConfig config = {};
    config.cs = rules.cell;
    config.ch = rules.cell / 2;
    config.walkableHeight = static_cast<int>(std::ceil(rules.height / config.ch));
    config.walkableClimb = static_cast<int>(std::floor(rules.climb / config.ch));
    config.walkableRadius = static_cast<int>(std::ceil(rules.radius / config.cs));
    rcCalcBounds(corners, count * 3, config.bmin, config.bmax);
    rcCalcGridSize(config.bmin, config.bmax, config.cs, &config.width, &config.height);

    rcContext context(false);
    const Owned<rcHeightfield, rcFreeHeightField> spans(rcAllocHeightfield());
    Check(rcCreateHeightfield(&context, *spans, config.width, config.height, config.bmin, config.bmax,
                              config.cs, config.ch));
    const float flattest = std::cos(rules.slope * kRadians);
    for (std::size_t i = 0; i < triangles.size(); ++i) {
        const Vector3(&c)[3] = triangles[i].corners;
        const bool isOpen = areas[i] >= 0 && Normalized(Cross(c[1] - c[0], c[2] - c[0])).y > flattest;
        Check(rcRasterizeTriangle(&context, &c[0].x, &c[1].x, &c[2].x,
                                  static_cast<unsigned char>(isOpen ? areas[i] + 1 : RC_NULL_AREA), *spans,
                                  config.walkableClimb));
    }
    rcFilterLowHangingWalkableObstacles(&context, config.walkableClimb, *spans);
    rcFilterLedgeSpans(&context, config.walkableHeight, config.walkableClimb, *spans);
    rcFilterWalkableLowHeightSpans(&context, config.walkableHeight, *spans);

    const Owned<rcCompactHeightfield, rcFreeCompactHeightfield> open(rcAllocCompactHeightfield());
    Check(rcBuildCompactHeightfield(&context, config.walkableHeight, config.walkableClimb, *spans, *open));
    Check(rcErodeWalkableArea(&context, config.walkableRadius, *open));
    Check(rcBuildDistanceField(&context, *open));
    const int smallest = static_cast<int>(rules.smallest / (config.cs * config.cs));
    Check(rcBuildRegions(&context, *open, 0, smallest, 400));

    const Owned<rcContourSet, rcFreeContourSet> contours(rcAllocContourSet());
    Check(rcBuildContours(&context, *open, 1.3f, static_cast<int>(40 / config.cs), *contours));
    const Owned<rcPolyMesh, rcFreePolyMesh> mesh(rcAllocPolyMesh());
    Check(rcBuildPolyMesh(&context, *contours, NavigationMeshData::kMaxCorners, *mesh));
    if (mesh->npolys == 0) throw Error("no ground is wide and flat enough to drive on");
    const Owned<rcPolyMeshDetail, rcFreePolyMeshDetail> detail(rcAllocPolyMeshDetail());
    Check(rcBuildPolyMeshDetail(&context, *mesh, *open, 6 * config.cs, 2 * config.ch, *detail));
    return LandOf(*mesh, *detail, rules);
}

}  // namespace engine
