/*
 * Flattens a scene subtree into view-space triangles and draws such a list into an image on the
 * CPU. Rasterize passes each vertex to the shading callback, maps it from the window to pixels and
 * fills the triangles one by one. They share one depth buffer, so their order decides only between
 * equal depths.
 */
#include "engine/recipes/Rasterizer.h"

#include <algorithm>
#include <array>

#include "engine/graphics/Renderer.h"

namespace engine {
namespace {

struct ShadedVertex {
    Vector3 position;  // pixels, with z as depth
    Vector3 color;
};

// An inactive object hides everything below it, while an active one without a usable mesh still
// passes on its children's triangles.
void Collect(const SceneObject& object, Quaternion worldToView, std::vector<ViewVertex>& triangles) {
    if (!object.IsActive()) return;
    for (const SceneObject* child : object.Children())
        Collect(*child, worldToView, triangles);
    const auto* const renderer = object.Get<MeshRenderer>();
    const Mesh* const mesh = renderer ? renderer->SharedMesh().get() : nullptr;
    if (!mesh || mesh->Colors().empty() || mesh->Normals().empty()) return;
    for (int subMesh = 0; subMesh < mesh->SubMeshCount(); ++subMesh) {
        for (const std::uint32_t i : mesh->Triangles(subMesh)) {
            triangles.push_back({worldToView * object.PointToWorld(mesh->Vertices()[i]),
                                 worldToView * object.DirectionToWorld(mesh->Normals()[i]),
                                 ToColor(mesh->Colors()[i]),
                                 mesh->Surfaces().empty() ? 1 : ToColor(mesh->Surfaces()[i]).a});
        }
    }
}

/// By barycentric coordinates.
void DrawTriangle(const std::array<ShadedVertex, 3>& triangle, Image& image, std::vector<float>& depths) {
    const auto& [a, b, c] = triangle;
    // Twice the signed area: (0,0), (4,0), (0,4) give 16, and swapping two corners gives -16.
    const auto area = [](Vector3 p, Vector3 q, Vector3 r) { return Cross(q - p, r - p).z; };
    const float whole = area(a.position, b.position, c.position);
    // A triangle seen edge-on covers no pixel and would divide by zero below.
    if (whole == 0) return;
    const auto [left, right] = std::minmax({a.position.x, b.position.x, c.position.x});
    const auto [bottom, top] = std::minmax({a.position.y, b.position.y, c.position.y});
    // Clamping to the image keeps the indices in range; a triangle wholly outside draws nothing.
    for (int y = std::max(int(bottom), 0); y <= std::min(int(top), image.height - 1); ++y) {
        for (int x = std::max(int(left), 0); x <= std::min(int(right), image.width - 1); ++x) {
            const Vector3 pixel = {float(x) + 0.5f, float(y) + 0.5f, 0};
            // Dividing by the signed whole cancels the winding, so both sides of a triangle are
            // drawn.
            const float u = area(pixel, b.position, c.position) / whole;
            const float v = area(a.position, pixel, c.position) / whole, w = 1 - u - v;
            const float depth = u * a.position.z + v * b.position.z + w * c.position.z;
            float& nearest = depths[std::size_t(y) * image.width + x];
            // At equal depth the earlier triangle stays, also along an edge that two triangles
            // share.
            if (u < 0 || v < 0 || w < 0 || depth >= nearest) continue;
            nearest = depth;
            const Vector3 color = u * a.color + v * b.color + w * c.color;
            image.At(x, y) = ToColor32({color.x, color.y, color.z, 1});
        }
    }
}

}  // namespace

std::vector<ViewVertex> CollectTriangles(const SceneObject& root, Quaternion worldToView) {
    std::vector<ViewVertex> triangles;
    Collect(root, worldToView, triangles);
    if (triangles.empty()) throw Error(root.Name() + " has no mesh with vertex colours");
    return triangles;
}

Image Rasterize(const std::vector<ViewVertex>& triangles, Rect window, int width, int height,
                const std::function<Color(const ViewVertex&)>& shade) {
    // With window.x = -1, window.width = 2 and an image 100 wide, x = 0 lands on pixel 50. Depth
    // keeps its view units.
    const auto project = [&](const ViewVertex& vertex) {
        const Vector3 p = vertex.position;
        const Color color = shade(vertex);
        return ShadedVertex{
            {(p.x - window.x) / window.width * width, (p.y - window.y) / window.height * height, p.z},
            {color.r, color.g, color.b}};
    };
    Image image(width, height);
    std::vector<float> depths(image.pixels.size(), INFINITY);
    // Adding to i instead of subtracting from the unsigned size keeps an empty list out of the
    // loop, and ignores an incomplete last triangle.
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3)
        DrawTriangle({project(triangles[i]), project(triangles[i + 1]), project(triangles[i + 2])}, image,
                     depths);
    return image;
}

}  // namespace engine
