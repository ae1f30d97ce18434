/*
 * Keeps the one environment that rendering reads, and bakes its sky colours into a small cube map
 * for reflections. EnvironmentSettings copies its own values over the shared ones when enabled and
 * puts the defaults back when disabled. Reflection keeps its last cube map in function statics, so
 * repeated calls with the same three colours cost only a comparison.
 */
#include "engine/graphics/Environment.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Material.h"

namespace engine {

Environment& Environment::Get() {
    // Allocated and never deleted, so it stays valid for code that runs while other statics are
    // destroyed at exit.
    static Environment& environment = *new Environment;
    return environment;
}

std::shared_ptr<Texture> Environment::Reflection() const {
    if (reflection) return reflection;
    // The cached map and its colours are shared by all Environment objects, not stored in each. A
    // rebuild replaces the pointer, and whoever still holds the old texture keeps it alive.
    static auto& cubeMap = *new std::shared_ptr<Texture>;
    static Color colors[3];
    if (cubeMap && colors[0] == zenith && colors[1] == horizon && colors[2] == ground) return cubeMap;
    constexpr int kSize = 16;
    cubeMap = std::make_shared<Texture>(
        TextureOptions{.shape = TextureShape::Cube, .width = kSize, .height = kSize, .mipmaps = true});
    cubeMap->SetPath("sky");
    cubeMap->SetFilter(TextureFilter::Trilinear);
    colors[0] = zenith, colors[1] = horizon, colors[2] = ground;
    // The cube map's faces, seen from inside
    struct Face {
        Vector3 center, right, down;
    };
    // The rows follow OpenGL's face order +X, -X, +Y, -Y, +Z, -Z, as the row index is passed on as
    // the face number. Reordering them would turn the sky on its side.
    const Face faces[] = {{{1, 0, 0}, {0, 0, -1}, {0, -1, 0}}, {{-1, 0, 0}, {0, 0, 1}, {0, -1, 0}},
                          {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},   {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}},
                          {{0, 0, 1}, {1, 0, 0}, {0, -1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, -1, 0}}};
    std::vector<Color32> pixels(kSize * kSize);
    for (int face = 0; face < 6; ++face) {
        for (int y = 0; y < kSize; ++y) {
            for (int x = 0; x < kSize; ++x) {
                // Samples at pixel centres, from -0.9375 to 0.9375 for 16 pixels.
                const float u = (x + 0.5f) / kSize * 2 - 1, v = (y + 0.5f) / kSize * 2 - 1;
                const float up =
                    Normalized(faces[face].center + faces[face].right * u + faces[face].down * v).y;
                // The share of the horizon's colour: 1 at or below the horizon, then halved at
                // regular steps of height. With horizonHeight 0.2 the step is 0.2 * 0.35 + 0.01 =
                // 0.08. The 0.01 keeps the divisor above zero for a height of 0.
                const float low = std::exp2(-std::max(up, 0.0f) / (horizonHeight * 0.35f + 0.01f));
                pixels[static_cast<std::size_t>(y) * kSize + x] =
                    ToColor32(Lerp(Lerp(zenith, horizon, low), ground, Clamp01(-up * 4)));
            }
        }
        cubeMap->SetPixels(0, 0, kSize, kSize, std::as_bytes(std::span(pixels)), face);
    }
    return cubeMap;
}

void EnvironmentSettings::OnEnable() {
    // A copy: later changes to this component's `environment` reach the game only when it is
    // enabled again.
    Environment::Get() = environment;
}
void EnvironmentSettings::OnDisable() {
    // Restores the defaults, not the values that were in force before OnEnable.
    Environment::Get() = Environment();
}

}  // namespace engine

ENGINE_MEMBERS(engine::Environment) {
    members.Field("zenith", &Environment::zenith);
    members.Field("horizon", &Environment::horizon);
    members.Field("ground", &Environment::ground);
    members.Field("horizonHeight", &Environment::horizonHeight);
    members.Field("sunGlow", &Environment::sunGlow);
    members.Field("sunGlowSize", &Environment::sunGlowSize);
    members.Field("clouds", &Environment::clouds);
    members.Field("cloudColor", &Environment::cloudColor);
    members.Field("skyMaterial", &Environment::skyMaterial);
    members.Field("reflection", &Environment::reflection);
    members.Field("ambient", &Environment::ambient);
    members.Field("fog", &Environment::fog);
    members.Field("fogMode", &Environment::fogMode);
    members.Field("fogColor", &Environment::fogColor);
    members.Field("fogStart", &Environment::fogStart);
    members.Field("fogEnd", &Environment::fogEnd);
    members.Field("fogDensity", &Environment::fogDensity);
    members.Field("fogHeight", &Environment::fogHeight);
    members.Field("fogSunGlow", &Environment::fogSunGlow);
    members.Field("exposure", &Environment::exposure);
    members.Field("contrast", &Environment::contrast);
    members.Field("saturation", &Environment::saturation);
    members.Field("shadowTint", &Environment::shadowTint);
    members.Field("lightTint", &Environment::lightTint);
    members.Field("bloom", &Environment::bloom);
    members.Field("bloomThreshold", &Environment::bloomThreshold);
    members.Field("vignette", &Environment::vignette);
    members.Field("ssao", &Environment::ssao);
    members.Field("shadowDistance", &Environment::shadowDistance);
    members.Field("shadowSoftness", &Environment::shadowSoftness);
}
ENGINE_MEMBERS(engine::EnvironmentSettings, engine::Component) {
    members.Field("environment", &EnvironmentSettings::environment);
}
