#include "engine/graphics/FrameUniforms.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/RenderList.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

float LightOf(float shown) {
    return shown <= 0.04045f ? shown / 12.92f : std::pow((shown + 0.055f) / 1.055f, 2.4f);
}

Vector4 WithW(Vector3 v, float w) {
    return {v.x, v.y, v.z, w};
}

}  // namespace

Vector4 SrgbToLinear(Color color, float strength, float w) {
    return {LightOf(color.r) * strength, LightOf(color.g) * strength, LightOf(color.b) * strength, w};
}

FrameUniforms FrameOf(const Camera& camera, Vector2 size) {
    const Environment& air = Environment::Get();
    const SceneObject& object = camera.GetObject();
    FrameUniforms frame;
    frame.view = camera.View();
    frame.viewProjection = camera.Projection() * frame.view;
    const float time = World::Exists() ? static_cast<float>(World::Current().Time()) : 0;
    frame.camera = WithW(object.Position(), time);
    const Matrix4 projection = camera.Projection();
    const Vector3 right = object.Right() / projection.m[0], up = object.Up() / projection.m[5];
    frame.right = WithW(right, size.x);
    frame.up = WithW(up, size.y);
    frame.forward = WithW(object.Forward(), camera.farClip);

    const Light* sun = nullptr;
    for (const Light* light : RenderList::Get().lights) {
        if (light->kind == LightKind::Sun && (!sun || light->strength > sun->strength)) sun = light;
    }
    frame.sunDirection = {0, 1, 0, 0};
    if (sun) {
        frame.sunDirection = WithW(-sun->GetObject().Forward(), sun->shadows && camera.shadows ? 1 : 0);
        frame.sunColor = SrgbToLinear(sun->color, sun->strength, air.shadowSoftness);
    }
    frame.zenith = SrgbToLinear(air.zenith, 1, air.horizonHeight);
    frame.horizon = SrgbToLinear(air.horizon, 1, air.ambient);
    frame.ground = SrgbToLinear(air.ground, 1, air.clouds);
    frame.sunGlow = SrgbToLinear(air.sunGlow, sun ? 1 : 0, air.sunGlowSize);
    frame.cloudColor = SrgbToLinear(air.cloudColor);
    frame.fogColor = SrgbToLinear(air.fogColor, 1, air.fog ? static_cast<float>(air.fogMode) : 0);
    frame.fog = {air.fogStart, 1 / std::max(0.01f, air.fogEnd - air.fogStart), air.fogDensity,
                 std::max(0.01f, air.fogHeight)};

    // The eight other lights that matter most here
    struct Near {
        float weight;
        const Light* light;
    } chosen[FrameUniforms::kLights];
    int count = 0;
    for (const Light* light : RenderList::Get().lights) {
        if (light->kind == LightKind::Sun) continue;
        const float away = Distance(light->GetObject().Position(), object.Position());
        const float weight = light->strength * light->range / (1 + std::max(0.0f, away - light->range));
        int at = count;
        while (at > 0 && chosen[at - 1].weight < weight)
            --at;
        if (at == FrameUniforms::kLights) continue;
        count = std::min(count + 1, FrameUniforms::kLights);
        for (int i = count - 1; i > at; --i)
            chosen[i] = chosen[i - 1];
        chosen[at] = {weight, light};
    }
    for (int i = 0; i < count; ++i) {
        const Light& light = *chosen[i].light;
        frame.lightPositions[i] = WithW(light.GetObject().Position(), 1 / std::max(0.01f, light.range));
        const bool spot = light.kind == LightKind::Spot;
        const float half = light.angle * 0.5f;
        frame.lightColors[i] =
            SrgbToLinear(light.color, light.strength,
                         spot ? std::cos(half * (1 - light.softness) * kRadians) + 1e-4f : -1);
        frame.lightDirections[i] = WithW(light.GetObject().Forward(), spot ? std::cos(half * kRadians) : -2);
    }
    frame.air = {air.fogSunGlow, camera.nearClip, air.exposure, static_cast<float>(count)};
    return frame;
}

Frustum::Frustum(const Matrix4& m) {
    const auto row = [&](int i) { return Vector4{m.m[i], m.m[4 + i], m.m[8 + i], m.m[12 + i]}; };
    const Vector4 w = row(3);
    for (int axis = 0; axis < 3; ++axis) {
        const Vector4 r = row(axis);
        planes[axis * 2] = {w.x + r.x, w.y + r.y, w.z + r.z, w.w + r.w};
        planes[axis * 2 + 1] = {w.x - r.x, w.y - r.y, w.z - r.z, w.w - r.w};
    }
}

bool Frustum::Intersects(const Bounds& box) const {
    for (const Vector4& p : planes) {
        const float reach =
            std::abs(p.x) * box.extents.x + std::abs(p.y) * box.extents.y + std::abs(p.z) * box.extents.z;
        if (p.x * box.center.x + p.y * box.center.y + p.z * box.center.z + p.w < -reach) return false;
    }
    return true;
}

}  // namespace engine
