// Internal: what all shaders know of the frame.
#pragma once

#include "engine/base/Math.h"

namespace engine {

class Camera;

/// A colour as a screen shows it, as linear light.
Vector4 SrgbToLinear(Color color, float strength = 1, float w = 1);

/// What every program reads of the frame; laid out like the block "Frame" in ShaderText.cpp. Colours are
/// linear light.
struct FrameUniforms {
    static constexpr int kLights = 8, kCascades = 3;
    Matrix4 viewProjection, view;
    Vector4 camera;                   // its place; seconds of the game
    Vector4 right, up, forward;       // its axes; the picture's width and height in pixels; the far plane
    Vector4 sunDirection;             // towards it; strength of its shadows
    Vector4 sunColor;                 // softness of its shadows in texels
    Vector4 zenith, horizon, ground;  // how high the horizon reaches; strength of the sky's light; clouds
    Vector4 sunGlow;                  // size
    Vector4 cloudColor;               // contact shadows
    Vector4 fogColor;                 // mode: 0 none, else FogMode
    Vector4 fog;                      // start, 1 / length, density, height
    Vector4 air;         // how much the sun colours the fog; near plane; exposure; number of lights
    Matrix4 shadowView;  // world to how the sun sees it
    Vector4 shadowScales[kCascades], shadowOffsets[kCascades];  // from there to the map; metres of a texel
    Vector4 cascades;                                           // how far each reaches
    Vector4 lightPositions[kLights];                               // 1 / range
    Vector4 lightColors[kLights];                               // inner edge of the cone
    Vector4 lightDirections[kLights];                           // outer edge, as cosines; -2 for point lights
};

/// Camera, sun, lamps, sky and air as they are now; shadows are still missing.
FrameUniforms FrameOf(const Camera& camera, Vector2 screenSize);

/// The part of the world that a camera or the sun looks at.
struct Frustum {
    Vector4 planes[6];
    explicit Frustum(const Matrix4& viewProjection);
    bool Intersects(const Bounds& box) const;
};

}  // namespace engine
