/*
 * Enters enabled lights in the shared render list, takes them out when disabled, and picks the
 * main light from a given list.
 */
#include "engine/graphics/Light.h"

#include "engine/graphics/RenderList.h"

namespace engine {

void Light::OnEnable() {
    RenderList::Add(RenderList::Get().lights, this);
}
void Light::OnDisable() {
    RenderList::Remove(RenderList::Get().lights, this);
}

const Light* Light::BrightestSun(std::span<const Light* const> lights) {
    const Light* sun = nullptr;
    for (const Light* light : lights) {
        // Compares strength alone, not colour. The comparison is strict, so of equally strong suns
        // the first in the list wins.
        if (light->kind == LightKind::Sun && (!sun || light->strength > sun->strength)) sun = light;
    }
    return sun;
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
