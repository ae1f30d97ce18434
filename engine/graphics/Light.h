// Light sources, and the light, sky and air of a whole scene.
#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Texture.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class Material;

ENGINE_ENUM(LightKind, Sun, Point, Spot)

/// The brightest sun is the main light and throws shadows; the eight most important others add to it.
class Light : public Component {
    ENGINE_CLASS(Light)
public:
    LightKind kind = LightKind::Point;
    Color color = Color::White();
    float strength = 1;
    float range = 10;       // of point and spot lights
    float angle = 45;       // of a spot, from side to side
    float softness = 0.3f;  // how much of a spot's cone is its soft edge
    bool shadows = true;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

ENGINE_ENUM(FogMode, Linear = 1, Exponential = 2, ExponentialSquared = 3)

/// One for the whole game; scenes set it through EnvironmentSettings, code may change it at any time.
struct Environment {
    ENGINE_RECORD(Environment)
    static Environment& Get();

    // --- Sky. The same colours light the scene from all sides and mirror in its surfaces.
    Color zenith = {0.16f, 0.32f, 0.62f};
    Color horizon = {0.75f, 0.82f, 0.88f};
    Color ground = {0.24f, 0.21f, 0.19f};
    float horizonHeight = 0.35f;  // how high the horizon's colour reaches, 0..1
    Color sunGlow = {1, 0.72f, 0.42f};
    float sunGlowSize = 0.25f;
    float clouds = 0.4f;  // how much of the sky they cover
    Color cloudColor = {1, 0.97f, 0.94f};
    std::shared_ptr<Material> skyMaterial;  // drawn instead, when there is one
    std::shared_ptr<Texture> reflection;    // a cube; null: the sky's own colours
    float ambient = 1;                      // strength of the light from sky and ground

    // --- Air
    bool fog = true;
    FogMode fogMode = FogMode::ExponentialSquared;
    Color fogColor = {0.75f, 0.82f, 0.88f};
    float fogStart = 50, fogEnd = 400;
    float fogDensity = 0.004f;
    float fogHeight = 30;     // above it the fog thins out
    float fogSunGlow = 0.5f;  // how much the sun colours it

    // --- Picture
    float exposure = 1;
    float contrast = 0.12f, saturation = 1.08f;
    Color shadowTint = {0.93f, 0.97f, 1.08f}, lightTint = {1.05f, 1, 0.95f};
    float bloom = 0.35f, bloomThreshold = 1;
    float vignette = 0.25f;
    float contactShadows = 0.7f;
    float shadowDistance = 90, shadowSoftness = 1;

    std::vector<std::shared_ptr<Texture>> lightmaps;
};

/// Gives the game its scene's environment while it is enabled.
class EnvironmentSettings : public Component {
    ENGINE_CLASS(EnvironmentSettings)
public:
    Environment environment;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace engine
