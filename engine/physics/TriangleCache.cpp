/*
 * Keeps the triangles around a body, with their boxes and unit normals, for up to four pairs of
 * mesh and scale. Near refills a region only when the box asked for leaves it.
 */
#include "engine/physics/TriangleCache.h"

namespace engine {
namespace {

constexpr float kRegionMargin = 0.8f;  // metres: a few steps of a fast vehicle

}  // namespace

std::span<const MeshTriangle> TriangleCache::Near(const Shape& mesh, const Aabb& box) {
    auto region = std::ranges::find_if(regions, [&](const Region& each) { return each.IsOf(mesh); });
    // Regions never filled have a lastUse of 0, so they are taken first.
    if (region == regions.end()) region = std::ranges::min_element(regions, {}, &Region::lastUse);
    if (!region->IsOf(mesh) || !region->box.Contains(box)) region->Fill(mesh, box.Expanded(kRegionMargin));
    region->lastUse = ++uses;
    return region->triangles;
}

void TriangleCache::Region::Fill(const Shape& shape, const Aabb& newBox) {
    mesh = shape.triangles;
    scale = shape.scale;
    box = newBox;
    triangles.clear();
    // The BVH is unscaled: at a scale of 2, a box from 4 to 6 is looked up from 2 to 3.
    const Vector3 inverse = {1 / scale.x, 1 / scale.y, 1 / scale.z};
    mesh->ForEachIn({Scale(box.min, inverse), Scale(box.max, inverse)}, [&](std::uint32_t index) {
        const TriangleBvh::Triangle triangle = shape.Triangle(index);
        const Aabb bounds = TriangleBvh::BoxOf(triangle);
        const Vector3 normal = triangle.Normal();
        triangles.push_back({ToFloat4(bounds.min), ToFloat4(bounds.max), triangle, normal / Length(normal),
                             mesh->ConvexEdges(index)});
    });
}

}  // namespace engine
