#include "engine/graphics/Light.h"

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
    members.Field("contactShadows", &Environment::contactShadows);
    members.Field("shadowDistance", &Environment::shadowDistance);
    members.Field("shadowSoftness", &Environment::shadowSoftness);
    members.Field("lightmaps", &Environment::lightmaps);
}
ENGINE_MEMBERS(engine::EnvironmentSettings, engine::Component) {
    members.Field("environment", &EnvironmentSettings::environment);
}
