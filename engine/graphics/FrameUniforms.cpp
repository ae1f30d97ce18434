/*
 * Packs everything the shaders need to know about a frame into one block: the camera, the sun, the
 * strongest nearby lights, sky and fog. FrameOf reads the global Environment and RenderList and
 * converts colours to linear space on the way. Spare w components carry unrelated scalars, so the
 * order of arguments here has to match what the block's members are documented to hold.
 */
#include "engine/graphics/FrameUniforms.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Environment.h"
#include "engine/graphics/RenderList.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

// The standard sRGB curve, with its straight part near black; 0.5 becomes about 0.21.
float ToLinear(float srgb) {
    return srgb <= 0.04045f ? srgb / 12.92f : std::pow((srgb + 0.055f) / 1.055f, 2.4f);
}

Vector4 WithW(Vector3 v, float w) {
    return {v.x, v.y, v.z, w};
}

/// Adds the point and spot lights that matter most at the camera, and returns their number.
int AddLocalLights(FrameUniforms& frame, Vector3 eye) {
    struct Candidate {
        float weight;
        const Light* light;
    } chosen[FrameUniforms::kLights];  // by descending weight
    int count = 0;
    for (const Light* light : RenderList::Get().lights) {
        if (light->kind == LightKind::Sun) continue;
        const float distance = Distance(light->GetObject().Position(), eye);
        // Inside its range a light counts in full, beyond it ever less. Strength 2 and range 10
        // weigh 20 up to 10 units away, but 20 / (1 + 9) = 2 at 19 units.
        const float weight = light->strength * light->range / (1 + std::max(0.0f, distance - light->range));
        int index = count;
        // Insertion into a sorted list of limited length. The strict comparison keeps lights of
        // equal weight in list order, so they don't swap places between frames while that order
        // holds.
        while (index > 0 && chosen[index - 1].weight < weight)
            --index;
        if (index == FrameUniforms::kLights) continue;
        count = std::min(count + 1, FrameUniforms::kLights);
        // Makes room at `index`. When the list is full, count stays the same and the weakest light
        // is overwritten.
        std::move_backward(chosen + index, chosen + count - 1, chosen + count);
        chosen[index] = {weight, light};
    }
    for (int i = 0; i < count; ++i) {
        const Light& light = *chosen[i].light;
        const bool isSpot = light.kind == LightKind::Spot;
        const float halfAngle = light.angle * 0.5f;
        // The small addition keeps the inner edge above the outer one even with softness 0. A 60
        // degree cone with softness 0.5 gets cos(15) = 0.966 and cos(30) = 0.866. Point lights get
        // -1 and -2, which no cosine falls below.
        const float innerCosine = isSpot ? std::cos(halfAngle * (1 - light.softness) * kRadians) + 1e-4f : -1;
        const float outerCosine = isSpot ? std::cos(halfAngle * kRadians) : -2;
        frame.lightPositions[i] = WithW(light.GetObject().Position(), 1 / std::max(0.01f, light.range));
        frame.lightColors[i] = SrgbToLinear(light.color, light.strength, innerCosine);
        frame.lightDirections[i] = WithW(light.GetObject().Forward(), outerCosine);
    }
    return count;
}

}  // namespace

Vector4 SrgbToLinear(Color color, float strength, float w) {
    return {ToLinear(color.r) * strength, ToLinear(color.g) * strength, ToLinear(color.b) * strength, w};
}

FrameUniforms FrameOf(const Camera& camera, Vector2 size) {
    const Environment& environment = Environment::Get();
    const SceneObject& object = camera.GetObject();
    FrameUniforms frame;
    frame.view = camera.View();
    frame.viewProjection = camera.Projection() * frame.view;
    const float time = World::Exists() ? static_cast<float>(World::Current().Time()) : 0;
    frame.camera = WithW(object.Position(), time);
    const Matrix4 projection = camera.Projection();
    // Scaled to half the view's extent, at depth 1 for a perspective camera. forward + x * right +
    // y * up, with x and y from -1 to 1, is then the direction through a pixel.
    const Vector3 right = object.Right() / projection.m[0], up = object.Up() / projection.m[5];
    frame.right = WithW(right, size.x);
    frame.up = WithW(up, size.y);
    frame.forward = WithW(object.Forward(), camera.farClip);

    const Light* const sun = Light::BrightestSun(RenderList::Get().lights);
    // Without a sun the direction remains a valid unit vector, with shadows off.
    frame.sunDirection = {0, 1, 0, 0};
    if (sun) {
        frame.sunDirection = WithW(-sun->GetObject().Forward(), sun->shadows && camera.shadows ? 1 : 0);
        frame.sunColor = SrgbToLinear(sun->color, sun->strength, environment.shadowSoftness);
    }
    frame.zenith = SrgbToLinear(environment.zenith, 1, environment.horizonHeight);
    frame.horizon = SrgbToLinear(environment.horizon, 1, environment.ambient);
    frame.ground = SrgbToLinear(environment.ground, 1, environment.clouds);
    // Strength 0 turns the glow black when there is no sun.
    frame.sunGlow = SrgbToLinear(environment.sunGlow, sun ? 1 : 0, environment.sunGlowSize);
    frame.cloudColor = SrgbToLinear(environment.cloudColor);
    frame.fogColor =
        SrgbToLinear(environment.fogColor, 1, environment.fog ? static_cast<float>(environment.fogMode) : 0);
    // The lower bounds prevent a division by zero when fogEnd doesn't exceed fogStart, and a
    // height of 0.
    frame.fog = {environment.fogStart, 1 / std::max(0.01f, environment.fogEnd - environment.fogStart),
                 environment.fogDensity, std::max(0.01f, environment.fogHeight)};

    const int count = AddLocalLights(frame, object.Position());
    frame.misc = {environment.fogSunGlow, camera.nearClip, environment.exposure, static_cast<float>(count)};
    return frame;
}

}  // namespace engine
