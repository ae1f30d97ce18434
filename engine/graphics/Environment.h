// A scene's sky, fog and colour grading.
#pragma once

#include <memory>

#include "engine/graphics/Texture.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class Material;

ENGINE_ENUM(FogMode, Linear = 1, Exponential = 2, ExponentialSquared = 3)

/// One for the whole game; scenes set it through EnvironmentSettings, code may change it at any time.
struct Environment {
    ENGINE_RECORD(Environment)
    static Environment& Get();

    // --- Sky. Its colours also provide the ambient light and the reflections.
    Color zenith = {0.137f, 0.502f, 0.62f};
    Color horizon = {0.984f, 0.847f, 0.659f};
    Color ground = {0.502f, 0.412f, 0.31f};
    float horizonHeight = 0.2f;  // how high the horizon's colour reaches, 0..1
    Color sunGlow = {1, 0.7f, 0.4f};
    float sunGlowSize = 0.3f;
    float clouds = 0.5f;  // how much of the sky they cover
    Color cloudColor = {1, 0.97f, 0.94f};
    std::shared_ptr<Material> skyMaterial;  // drawn instead, when there is one
    std::shared_ptr<Texture> reflection;    // a cube map; null: the sky's colours
    float ambient = 1;                      // ambient light intensity

    // --- Fog
    bool fog = true;
    FogMode fogMode = FogMode::ExponentialSquared;
    Color fogColor = {0.624f, 0.749f, 0.788f};
    float fogStart = 50, fogEnd = 400;
    float fogDensity = 0.0065f;
    float fogHeight = 45;     // above it the fog thins out
    float fogSunGlow = 0.7f;  // how much the sun colours it

    // --- Post-processing and shadows
    float exposure = 1;
    float contrast = 0.3f, saturation = 1.05f;
    Color shadowTint = {0.88f, 0.98f, 1.12f}, lightTint = {1.04f, 1, 0.95f};
    float bloom = 0.35f, bloomThreshold = 1;
    float vignette = 0.25f;
    float ssao = 0.7f;
    float shadowDistance = 90, shadowSoftness = 1;

    /// `reflection`, or else a small cube map of the sky, rebuilt when its colours change.
    std::shared_ptr<Texture> Reflection() const;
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
