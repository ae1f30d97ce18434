// Internal: the per-frame uniform block.
#pragma once

#include "engine/base/Math.h"

namespace engine {

class Camera;

/// Converts an sRGB colour to linear space.
Vector4 SrgbToLinear(Color color, float strength = 1, float w = 1);

/// Mirrors the std140 block "Frame" in ShaderText.cpp. Colours are linear. The comments list what xyz and w
/// hold.
struct FrameUniforms {
    static constexpr int kLights = 8, kCascades = 3;
    Matrix4 viewProjection, view;
    Vector4 camera;                   // position; game time
    Vector4 right, up, forward;       // axes; screen width, screen height, far plane
    Vector4 sunDirection;             // towards the sun; shadow strength
    Vector4 sunColor;                 // shadow softness in texels
    Vector4 zenith, horizon, ground;  // horizon height; ambient intensity; cloud cover
    Vector4 sunGlow;                  // size
    Vector4 cloudColor;               // unused
    Vector4 fogColor;                 // mode: 0 none, else FogMode
    Vector4 fog;                      // start, 1 / length, density, height
    Vector4 misc;                     // sun scattering in fog; near plane; exposure; light count
    Matrix4 shadowView;               // world to light space
    Vector4 shadowScales[kCascades], shadowOffsets[kCascades];  // light space to shadow map; metres per texel
    Vector4 cascades;                                           // far distance of each cascade
    Vector4 lightPositions[kLights];                            // 1 / range
    Vector4 lightColors[kLights];                               // inner edge of the cone
    Vector4 lightDirections[kLights];                           // outer edge, as cosines; -2 for point lights
};

/// Gathers camera, lights, sky and fog; ShadowMap fills in the shadow members.
FrameUniforms FrameOf(const Camera& camera, Vector2 screenSize);

}  // namespace engine
