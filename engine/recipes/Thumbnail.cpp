#include "engine/recipes/Thumbnail.h"

#include <algorithm>
#include <array>

#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"

namespace engine {
namespace {

constexpr int kSupersampling = 2;
constexpr Vector3 kViewAngles = {16, 122, 0};
constexpr Vector3 kToLight = {-0.45f, 0.75f, -0.48f};  // in view space
constexpr float kAmbient = 0.55f, kDiffuse = 0.6f;

struct Vertex {
    Vector3 position;  // in view space, later in pixels
    Vector3 color;     // lit, 0..255
};
using Triangle = std::array<Vertex, 3>;

void Collect(const SceneObject& object, std::vector<Triangle>& triangles) {
    if (!object.IsActive()) return;
    for (const SceneObject* child : object.Children())
        Collect(*child, triangles);
    const auto* renderer = object.Get<MeshRenderer>();
    const Mesh* mesh = renderer ? renderer->SharedMesh().get() : nullptr;
    if (!mesh || mesh->Colors().empty() || mesh->Normals().empty()) return;

    const Quaternion toView = Inverse(Quaternion::Euler(kViewAngles));
    const auto vertexAt = [&](std::uint32_t index) {
        const Vector3 normal = toView * object.DirectionToWorld(mesh->Normals()[index]);
        const float occlusion = mesh->Surfaces().empty() ? 1 : mesh->Surfaces()[index].a / 255.0f;
        const float light =
            kAmbient * Lerp(0.4f, 1, occlusion) + kDiffuse * std::max(Dot(normal, kToLight), 0.0f);
        const Color32 color = mesh->Colors()[index];
        return Vertex{toView * object.PointToWorld(mesh->Vertices()[index]),
                      Vector3{float(color.r), float(color.g), float(color.b)} * light};
    };
    for (int subMesh = 0; subMesh < mesh->SubMeshCount(); ++subMesh) {
        const std::vector<std::uint32_t> indices = mesh->Triangles(subMesh);
        for (std::size_t i = 0; i + 2 < indices.size(); i += 3)
            triangles.push_back({vertexAt(indices[i]), vertexAt(indices[i + 1]), vertexAt(indices[i + 2])});
    }
}

void FitInto(const Image& image, std::vector<Triangle>& triangles) {
    Bounds bounds{triangles[0][0].position, {}};
    for (const Triangle& triangle : triangles) {
        for (const Vertex& vertex : triangle)
            bounds.Include(vertex.position);
    }
    const Vector3 size = {float(image.width), float(image.height), 0};
    const float scale = 0.98f * std::min(size.x / bounds.Size().x, size.y / bounds.Size().y);
    for (Triangle& triangle : triangles) {
        for (Vertex& vertex : triangle)
            vertex.position = (vertex.position - bounds.center) * scale + size / 2;
    }
}

/// By barycentric coordinates, with a depth buffer.
void Rasterize(const Triangle& triangle, Image& image, std::vector<float>& depths) {
    const auto& [a, b, c] = triangle;
    const auto area = [](Vector3 p, Vector3 q, Vector3 r) { return Cross(q - p, r - p).z; };
    const float whole = area(a.position, b.position, c.position);
    if (whole == 0) return;
    const auto [left, right] = std::minmax({a.position.x, b.position.x, c.position.x});
    const auto [bottom, top] = std::minmax({a.position.y, b.position.y, c.position.y});
    for (int y = std::max(int(bottom), 0); y <= std::min(int(top), image.height - 1); ++y) {
        for (int x = std::max(int(left), 0); x <= std::min(int(right), image.width - 1); ++x) {
            const Vector3 pixel = {float(x) + 0.5f, float(y) + 0.5f, 0};
            const float u = area(pixel, b.position, c.position) / whole;
            const float v = area(a.position, pixel, c.position) / whole, w = 1 - u - v;
            const float depth = u * a.position.z + v * b.position.z + w * c.position.z;
            float& nearest = depths[std::size_t(y) * image.width + x];
            if (u < 0 || v < 0 || w < 0 || depth >= nearest) continue;
            nearest = depth;
            const Vector3 color = (u * a.color + v * b.color + w * c.color) / 255;
            image.At(x, y) = ToColor32({color.x, color.y, color.z, 1});
        }
    }
}

}  // namespace

Image DrawThumbnail(const SceneObject& root, int width, int height) {
    std::vector<Triangle> triangles;
    Collect(root, triangles);
    if (triangles.empty()) throw Error(root.Name() + " has no mesh with vertex colours");
    Image image(width * kSupersampling, height * kSupersampling);
    FitInto(image, triangles);
    std::vector<float> depths(image.pixels.size(), INFINITY);
    for (const Triangle& triangle : triangles)
        Rasterize(triangle, image, depths);
    return Resized(image, width, height);
}

}  // namespace engine
