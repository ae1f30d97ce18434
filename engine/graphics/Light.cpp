#include "engine/graphics/Light.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Material.h"
#include "engine/graphics/RenderList.h"

namespace engine {

void Light::OnEnable() {
    RenderList::Add(RenderList::Get().lights, this);
}
void Light::OnDisable() {
    RenderList::Remove(RenderList::Get().lights, this);
}

Environment& Environment::Get() {
    static Environment& environment = *new Environment;
    return environment;
}

std::shared_ptr<Texture> Environment::Reflection() const {
    if (reflection) return reflection;
    static auto& made = *new std::shared_ptr<Texture>;
    static Color colors[3];
    if (made && colors[0] == zenith && colors[1] == horizon && colors[2] == ground) return made;
    constexpr int kSize = 16;
    made = std::make_shared<Texture>(
        TextureOptions{.shape = TextureShape::Cube, .width = kSize, .height = kSize, .mipmaps = true});
    made->SetPath("sky");
    made->SetFilter(TextureFilter::Trilinear);
    colors[0] = zenith, colors[1] = horizon, colors[2] = ground;
    // The cube map's faces, seen from inside
    struct Side {
        Vector3 middle, right, down;
    };
    const Side sides[] = {{{1, 0, 0}, {0, 0, -1}, {0, -1, 0}}, {{-1, 0, 0}, {0, 0, 1}, {0, -1, 0}},
                          {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},   {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}},
                          {{0, 0, 1}, {1, 0, 0}, {0, -1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, -1, 0}}};
    std::vector<Color32> pixels(kSize * kSize);
    for (int side = 0; side < 6; ++side) {
        for (int y = 0; y < kSize; ++y) {
            for (int x = 0; x < kSize; ++x) {
                const float u = (x + 0.5f) / kSize * 2 - 1, v = (y + 0.5f) / kSize * 2 - 1;
                const float up =
                    Normalized(sides[side].middle + sides[side].right * u + sides[side].down * v).y;
                const float low = std::exp2(-std::max(up, 0.0f) / (horizonHeight * 0.35f + 0.01f));
                pixels[static_cast<std::size_t>(y) * kSize + x] =
                    ToColor32(Lerp(Lerp(zenith, horizon, low), ground, Clamp01(-up * 4)));
            }
        }
        made->SetPixels(0, 0, kSize, kSize, std::as_bytes(std::span(pixels)), side);
    }
    return made;
}

void EnvironmentSettings::OnEnable() {
    Environment::Get() = environment;
}
void EnvironmentSettings::OnDisable() {
    Environment::Get() = Environment();
}

}  // namespace engine

ENGINE_MEMBERS(engine::Light, engine::Component) {
    members.Field("kind", &Light::kind);
    members.Field("color", &Light::color);
    members.Field("strength", &Light::strength);
    members.Field("range", &Light::range);
    members.Field("angle", &Light::angle);
    members.Field("softness", &Light::softness);
    members.Field("shadows", &Light::shadows);
}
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
