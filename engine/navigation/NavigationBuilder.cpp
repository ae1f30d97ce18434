/*
 * Bakes a navigation mesh from triangles with Recast. The triangles become columns of voxels,
 * which are filtered by headroom and climb, shrunk by the agent's radius and split into regions;
 * the regions' contours become polygons, and a detail mesh adds the heights. Each stage reads the
 * result of an earlier one, so their order is fixed. ToMeshData finally copies polygons and detail
 * triangles into arrays that don't depend on the library.
 */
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

// Releases an object with the library's own function, also when a later Check throws halfway
// through the bake.
template <class T, void (*Free)(T*)>
struct Deleter {
    void operator()(T* object) const { Free(object); }
};
template <class T, void (*Free)(T*)>
using Owned = std::unique_ptr<T, Deleter<T, Free>>;

// Recast reports failure by returning false; this turns it into an exception.
void Check(bool succeeded) {
    if (!succeeded) throw Error("the navigation mesh can't be baked from this geometry");
}

/// Converts the library's polygon mesh into our arrays.
NavigationMeshData ToMeshData(const rcPolyMesh& mesh, const rcPolyMeshDetail& detail,
                              const NavigationSettings& settings) {
    NavigationMeshData data;
    data.agentRadius = settings.radius;
    for (int i = 0; i < mesh.npolys; ++i) {
        // A polygon takes 2 * nvp entries: its vertex indices, then the neighbour across each
        // edge. With an nvp of 6, polygon 2 starts at entry 24 and its neighbours at 30.
        const unsigned short* const indices = mesh.polys + i * 2 * mesh.nvp;
        NavigationMeshData::Polygon polygon = {};
        polygon.firstVertex = static_cast<std::uint32_t>(data.vertices.size());
        // Undoes the shift by one that BuildNavigation applies when it rasterizes.
        polygon.area = mesh.areas[i] - 1;
        std::vector<Vector3> vertices;
        std::vector<std::int32_t> neighbours;
        for (int k = 0; k < mesh.nvp && indices[k] != RC_MESH_NULL_IDX; ++k) {
            const unsigned short* const v = mesh.verts + indices[k] * 3;
            // Vertices are stored in whole cells from the lower corner. With cs = 0.5 and ch =
            // 0.25, (4, 2, 6) lies (2, 0.5, 3) metres from it.
            vertices.push_back({mesh.bmin[0] + v[0] * mesh.cs, mesh.bmin[1] + v[1] * mesh.ch,
                                mesh.bmin[2] + v[2] * mesh.cs});
            const unsigned short neighbour = indices[mesh.nvp + k];
            // Edges without a polygon on the other side become -1, whether they are marked as
            // empty or by the high bit.
            neighbours.push_back(neighbour == RC_MESH_NULL_IDX || neighbour & 0x8000 ? -1 : neighbour);
        }
        polygon.vertexCount = static_cast<std::uint32_t>(vertices.size());
        // Positive if the first three vertices make a normal that points up, which is the winding
        // that the result keeps.
        const auto winding = Cross(vertices[1] - vertices[0], vertices[2] - vertices[0]).y;
        for (std::size_t k = 0; k < vertices.size(); ++k) {
            // Reversing the winding must keep each edge's neighbour.
            const std::size_t at = winding >= 0 ? k : vertices.size() - 1 - k;
            data.vertices.push_back(vertices[at]);
            // Neighbour k belongs to the edge from vertex k to k + 1. Reversed, a vertex is
            // followed by its former predecessor, so it takes that one's entry: of four vertices,
            // the last now comes first and leads to vertex 2, across neighbour 2.
            data.neighbours.push_back(
                winding >= 0 ? neighbours[at] : neighbours[(at + vertices.size() - 1) % vertices.size()]);
        }

        // Four numbers per polygon: first vertex, vertex count, first triangle, triangle count.
        const unsigned int* const submesh = detail.meshes + i * 4;
        polygon.firstTriangle = static_cast<std::uint32_t>(data.detailTriangles.size());
        polygon.triangleCount = submesh[3];
        // Starts inside out, so that the first vertex sets both bounds.
        polygon.min = Vector3::One() * INFINITY;
        polygon.max = -polygon.min;
        for (unsigned int t = 0; t < submesh[3]; ++t) {
            NavigationMeshData::Triangle triangle;
            for (int k = 0; k < 3; ++k) {
                // A detail triangle has four bytes, three indices and flags. The indices count
                // from the submesh's first vertex, and these vertices are already in world units.
                const float* const v =
                    detail.verts + (submesh[0] + detail.tris[(submesh[2] + t) * 4 + k]) * 3;
                const Vector3 vertex = {v[0], v[1], v[2]};
                triangle.vertices[k] = vertex;
                polygon.min = {std::min(polygon.min.x, vertex.x), std::min(polygon.min.y, vertex.y),
                               std::min(polygon.min.z, vertex.z)};
                polygon.max = {std::max(polygon.max.x, vertex.x), std::max(polygon.max.y, vertex.y),
                               std::max(polygon.max.z, vertex.z)};
            }
            data.detailTriangles.push_back(triangle);
        }
        data.polygons.push_back(polygon);
    }
    return data;
}

}  // namespace

// Needs one area per triangle, in the same order. A negative area marks ground that can't be
// driven on but still stands in the way.
NavigationMeshData BuildNavigation(std::span<const NavigationMeshData::Triangle> triangles,
                                   std::span<const int> areas, const NavigationSettings& settings) {
    if (triangles.empty()) throw Error("there is no ground to drive on");
    // Recast reads the vertices as one run of floats, so Triangle may hold nothing but its three
    // vertices, without padding.
    const auto* const vertices = &triangles[0].vertices[0].x;
    const int count = static_cast<int>(triangles.size());
    rcConfig config = {};
    config.cs = settings.cell;
    config.ch = settings.cell / 2;
    // Height and radius round up and climb rounds down, so the agent never gets less room than it
    // needs. With a cell of 0.5, a height of 1.9 becomes 8 steps of 0.25, a climb of 0.4 becomes
    // 1, and a radius of 1.2 becomes 3 cells.
    config.walkableHeight = static_cast<int>(std::ceil(settings.height / config.ch));
    config.walkableClimb = static_cast<int>(std::floor(settings.climb / config.ch));
    config.walkableRadius = static_cast<int>(std::ceil(settings.radius / config.cs));
    rcCalcBounds(vertices, count * 3, config.bmin, config.bmax);
    rcCalcGridSize(config.bmin, config.bmax, config.cs, &config.width, &config.height);

    rcContext context(false);
    const Owned<rcHeightfield, rcFreeHeightField> heightfield(rcAllocHeightfield());
    Check(rcCreateHeightfield(&context, *heightfield, config.width, config.height, config.bmin, config.bmax,
                              config.cs, config.ch));
    // A flat triangle's normal has y = 1, and a steeper one less: a limit of 45 degrees gives
    // about 0.71. Triangles that face down are negative and fail as well, so the winding matters.
    const float minNormalY = std::cos(settings.slope * kRadians);
    for (std::size_t i = 0; i < triangles.size(); ++i) {
        const Vector3(&c)[3] = triangles[i].vertices;
        const bool isWalkable = areas[i] >= 0 && Normalized(Cross(c[1] - c[0], c[2] - c[0])).y > minNormalY;
        // Areas move up by one because Recast reserves 0 for ground that isn't walkable; without
        // it, area 0 would vanish.
        Check(rcRasterizeTriangle(&context, &c[0].x, &c[1].x, &c[2].x,
                                  static_cast<unsigned char>(isWalkable ? areas[i] + 1 : RC_NULL_AREA),
                                  *heightfield, config.walkableClimb));
    }
    // Low obstacles within the climb become walkable first; the next two filters then take away
    // ledges and places without headroom.
    rcFilterLowHangingWalkableObstacles(&context, config.walkableClimb, *heightfield);
    rcFilterLedgeSpans(&context, config.walkableHeight, config.walkableClimb, *heightfield);
    rcFilterWalkableLowHeightSpans(&context, config.walkableHeight, *heightfield);

    const Owned<rcCompactHeightfield, rcFreeCompactHeightfield> compact(rcAllocCompactHeightfield());
    Check(rcBuildCompactHeightfield(&context, config.walkableHeight, config.walkableClimb, *heightfield,
                                    *compact));
    // Keeps the mesh a radius away from walls and edges, so that paths can treat the agent as a
    // point.
    Check(rcErodeWalkableArea(&context, config.walkableRadius, *compact));
    // The regions are grown from this distance field, so it has to be built before them.
    Check(rcBuildDistanceField(&context, *compact));
    // From square metres to cells: 10 square metres at a cell of 0.5 are 40 cells.
    const int minRegionArea = static_cast<int>(settings.smallest / (config.cs * config.cs));
    Check(rcBuildRegions(&context, *compact, 0, minRegionArea, 400));

    const Owned<rcContourSet, rcFreeContourSet> contours(rcAllocContourSet());
    // The contours may stray 1.3 cells from the raw outline, and border edges are split at 40
    // metres, which is 80 cells of 0.5.
    Check(rcBuildContours(&context, *compact, 1.3f, static_cast<int>(40 / config.cs), *contours));
    const Owned<rcPolyMesh, rcFreePolyMesh> mesh(rcAllocPolyMesh());
    Check(rcBuildPolyMesh(&context, *contours, NavigationMeshData::kMaxVertices, *mesh));
    // Gets its own message, so that unsuitable ground can be told from a step that failed.
    if (mesh->npolys == 0) throw Error("no ground is wide and flat enough to drive on");
    const Owned<rcPolyMeshDetail, rcFreePolyMeshDetail> detail(rcAllocPolyMeshDetail());
    Check(rcBuildPolyMeshDetail(&context, *mesh, *compact, 6 * config.cs, 2 * config.ch, *detail));
    return ToMeshData(*mesh, *detail, settings);
}

}  // namespace engine
