/*
 * Renders an object on the CPU into two images, diffuse colour and encoded normals. Grab collects
 * the triangles, moves them to the object's origin, chooses the frame and rasterizes twice with
 * that frame, so that the pixels of both images match. The result stays in `captured` until the
 * next Grab.
 */
#include "game/authoring/billboards/BillboardCreator.h"

#include <algorithm>

#include "engine/recipes/Rasterizer.h"

using namespace engine;

ENGINE_MEMBERS(BillboardCreator, engine::Component) {
    members.Required("objectToRender", &BillboardCreator::objectToRender);
    members.Field("imageWidth", &BillboardCreator::imageWidth);
    members.Field("imageHeight", &BillboardCreator::imageHeight);
    members.Field("atlasSize", &BillboardCreator::atlasSize);
}

namespace {

/// Encloses the bounding cylinder around the y axis. `aspect` is width over height.
Rect FrameAround(const std::vector<ViewVertex>& triangles, float aspect) {
    constexpr float kMargin = 1.01f;
    float radius = 0, bottom = INFINITY, top = -INFINITY;
    for (const ViewVertex& vertex : triangles) {
        // The distance from the y axis doesn't change when the object turns around it.
        radius = std::max(radius, std::hypot(vertex.position.x, vertex.position.z));
        bottom = std::min(bottom, vertex.position.y);
        top = std::max(top, vertex.position.y);
    }
    // With radius 3, y from 0 to 4 and aspect 1 the width decides: 1.01 * max(4, 6) = 6.06 for
    // both sides, and the frame starts at y = -1.03, centred on 2.
    const float height = kMargin * std::max(top - bottom, 2 * radius / aspect), width = height * aspect;
    return {-width / 2, (bottom + top - height) / 2, width, height};
}

Color Diffuse(const ViewVertex& vertex) {
    // An occlusion value of 0 leaves 70% of the colour, 1 all of it; alpha is untouched.
    const float light = Lerp(0.7f, 1, vertex.occlusion);
    return vertex.color * Color{light, light, light, 1};
}

Color EncodedNormal(const ViewVertex& vertex) {
    const Vector3 encoded = (vertex.normal + Vector3::One()) / 2;
    return {encoded.x, encoded.y, encoded.z, 1};
}

}  // namespace

void BillboardCreator::OnStart() {
    // A Grab made before the start is kept.
    if (!grab) Grab();
}

void BillboardCreator::Grab() {
    if (std::min(imageWidth, imageHeight) < 1 ||
        std::max(imageWidth, imageHeight) > static_cast<int>(atlasSize))
        throw Error("a billboard's image must fit into its atlas");
    std::vector<ViewVertex> triangles = CollectTriangles(*objectToRender, {});
    const Vector3 origin = objectToRender->Position();
    for (ViewVertex& vertex : triangles)
        vertex.position -= origin;
    const Rect frame =
        FrameAround(triangles, static_cast<float>(imageWidth) / static_cast<float>(imageHeight));
    captured = {Rasterize(triangles, frame, imageWidth, imageHeight, Diffuse),
                Rasterize(triangles, frame, imageWidth, imageHeight, EncodedNormal), frame};
    grab = true;
}
