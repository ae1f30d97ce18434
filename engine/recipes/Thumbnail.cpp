/*
 * Rotates the model into view space instead of moving a camera, fits a window around its
 * triangles, rasterizes them at twice the wanted size and shrinks the result, which smooths the
 * edges.
 */
#include "engine/recipes/Thumbnail.h"

#include <algorithm>

#include "engine/recipes/Rasterizer.h"

namespace engine {
namespace {

constexpr int kSupersampling = 2;
constexpr Vector3 kViewAngles = {16, 122, 0};
constexpr Vector3 kToLight = {-0.45f, 0.75f, -0.48f};  // in view space
constexpr float kAmbient = 0.55f, kDiffuse = 0.6f;
constexpr float kFill = 0.98f;  // of the image's width or height

Color Shade(const ViewVertex& vertex) {
    const float light =
        kAmbient * Lerp(0.4f, 1, vertex.occlusion) + kDiffuse * std::max(Dot(vertex.normal, kToLight), 0.0f);
    return vertex.color * Color{light, light, light, 1};
}

}  // namespace

Image DrawThumbnail(const SceneObject& root, int width, int height) {
    const std::vector<ViewVertex> triangles = CollectTriangles(root, Inverse(Quaternion::Euler(kViewAngles)));
    // At least one triangle is needed here, as the first vertex seeds the bounds.
    Bounds bounds{triangles.front().position, {}};
    for (const ViewVertex& vertex : triangles)
        bounds.Include(vertex.position);
    // The tighter side decides: a model 2 by 1 in 100 by 100 pixels gives 2 / 100 / 0.98 = 0.0204,
    // so its width takes 98 pixels.
    const float metresPerPixel = std::max(bounds.Size().x / width, bounds.Size().y / height) / kFill;
    const Vector2 size = {width * metresPerPixel, height * metresPerPixel};
    const Rect window = {bounds.center.x - size.x / 2, bounds.center.y - size.y / 2, size.x, size.y};
    return Resized(Rasterize(triangles, window, width * kSupersampling, height * kSupersampling, Shade),
                   width, height);
}

}  // namespace engine
