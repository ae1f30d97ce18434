/*
 * Runs before a camera culls, so that the plane's position and the camera's depth texture are
 * settled for that view.
 */
#include "game/render/water/WaterPlane.h"

#include <algorithm>

#include "game/render/RenderQuality.h"

using namespace engine;

ENGINE_MEMBERS(WaterSystem::WaterPlane, engine::Component) {
    members.Field("quantizeValue", &WaterPlane::quantizeValue);
    members.Field("forwards", &WaterPlane::forwards);
    members.Field("shaderLODs", &WaterPlane::shaderLODs);
    members.Field("waterShader", &WaterPlane::waterShader);
}

namespace WaterSystem {

int WaterPlane::CurrentShaderLOD() {
    // Without levels the shader is left alone, and Follow turns the depth texture off.
    if (shaderLODs.empty()) return 0;
    const int lod = shaderLODs[std::min<std::size_t>(RenderQualityLevel(), shaderLODs.size() - 1)];
    if (waterShader) waterShader->SetMaximumDetail(lod);
    return lod;
}

void WaterPlane::Follow(Camera& camera) {
    constexpr int kDepthFromLOD = 201;
    camera.depthTexture = CurrentShaderLOD() >= kDepthFromLOD;

    SceneObject& plane = GetObject();
    const Vector3 ahead = camera.GetObject().Position() + camera.GetObject().Forward() * forwards;
    const Vector3 step = plane.LocalScale() * quantizeValue;
    // With a step of 6.25, a point at x = 20 gives 3.2 steps, cut to 3, so the plane goes to
    // 18.75. Its height is kept. The step must not be zero.
    plane.SetPosition(
        {step.x * std::trunc(ahead.x / step.x), plane.Position().y, step.z * std::trunc(ahead.z / step.z)});
}

}  // namespace WaterSystem
