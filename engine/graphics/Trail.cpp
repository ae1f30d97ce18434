/*
 * Draws a ribbon through the places that an object has recently passed. OnLateFrame ages the
 * points, drops old ones and records the current position; Prepare then builds two vertices per
 * point and the bounds around them. Both work on one list in world space, ordered from oldest to
 * newest.
 */
#include "engine/graphics/Trail.h"

#include <algorithm>

#include "engine/scene/World.h"

namespace engine {

Trail::Trail() {
    SetCastsShadows(false);
}

// Without the clearing, a trail that is enabled again would stretch from where it was last seen.
void Trail::OnEnable() {
    Renderer::OnEnable();
    points.clear();
}

// The points are world positions already; with the object's own matrix, the finished trail would
// move along with it.
const Matrix4* Trail::WorldTransform() const {
    static const Matrix4 world;
    return &world;
}

void Trail::OnLateFrame() {
    const float deltaTime = World::Current().DeltaTime();
    for (Point& point : points)
        point.age += deltaTime;
    // Runs before the emission check, so that a trail which no longer emits still fades away.
    std::erase_if(points, [&](const Point& point) { return point.age > seconds; });
    if (!emission) return;
    const Vector3 position = GetObject().Position();
    // The newest point follows the object until it is far enough from the previous one.
    if (points.size() >= 2 && Distance(points[points.size() - 2].position, position) < step) {
        // With a step of 0.1 and points at 0 and 0.04, a move to 0.08 shifts the second point; a
        // move to 0.12 leaves it at 0.08 and adds a third.
        points.back() = {position, 0};
        return;
    }
    // The ribbon has room for kMaxPoints only, so the oldest point makes way.
    if (points.size() == kMaxPoints) points.erase(points.begin());
    points.push_back({position, 0});
}

void Trail::Prepare() {
    if (!ribbon.Get()) {
        std::vector<std::uint32_t> indices;
        // Two vertices per point and two triangles per gap: 128 points give 256 vertices, and the
        // last quad starts at 252.
        for (std::uint32_t i = 0; i + 3 < kMaxPoints * 2; i += 2) {
            for (const std::uint32_t corner : {0, 1, 2, 2, 1, 3})
                indices.push_back(i + corner);
        }
        ribbon.Allocate(kMaxPoints * 2, indices);
        if (!SharedMaterial()) SetSharedMaterial(Material::BuiltIn("Particle"));
    }
    SetBillboardProperties(Overrides(), texture ? texture : Texture::White(), additive, glow);
    if (points.size() < 2) return ribbon.Upload(0, 0);
    Vector3 low = points[0].position, high = low;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const Vector3 position = points[i].position;
        // The direction runs from the older neighbour to the newer one; at either end the point
        // stands in for the missing neighbour.
        const Vector3 tangent =
            Normalized(points[std::min(i + 1, points.size() - 1)].position - points[i ? i - 1 : 0].position);
        const float age = Clamp01(points[i].age / std::max(seconds, 0.001f));
        // Without a curve, a width of 0.2 at age 0.25 gives 0.1 * 0.75 = 0.075 to either side.
        const float half = width / 2 * (widthAlong.Keys().empty() ? 1 - age : widthAlong.At(age));
        const Color32 color = ToColor32(colorAlong.At(age));
        for (const int side : {0, 1})
            ribbon.SetVertex(i * 2 + side, position, color, {age, float(side)}, {side ? half : -half, 0},
                             {tangent.x, tangent.y, tangent.z, 0.0001f});
        low = ComponentMin(low, position);
        high = ComponentMax(high, position);
    }
    ribbon.Upload(points.size() * 2, points.size() - 1);
    // A full width on all sides leaves room for factors up to 2 in widthAlong.
    const Vector3 margin = Vector3::One() * width;
    // LocalBounds has to answer in the object's space, while the points are in the world's.
    bounds = Transformed(Bounds::FromMinMax(low - margin, high + margin), GetObject().WorldToLocal());
    BoundsChanged();
}

}  // namespace engine

ENGINE_MEMBERS(engine::Trail, engine::Renderer) {
    members.Field("seconds", &Trail::seconds);
    members.Field("width", &Trail::width);
    members.Field("widthAlong", &Trail::widthAlong);
    members.Field("colorAlong", &Trail::colorAlong);
    members.Field("step", &Trail::step);
    members.Field("emission", &Trail::emission);
    members.Field("additive", &Trail::additive);
    members.Field("glow", &Trail::glow);
    members.Field("texture", &Trail::texture);
}
