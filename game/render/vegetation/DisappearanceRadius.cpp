/*
 * Scales a radius with its object and writes it into the renderer's overrides when the component
 * is enabled.
 */
#include "game/render/vegetation/DisappearanceRadius.h"

#include "engine/graphics/Renderer.h"

using namespace engine;

ENGINE_MEMBERS(Vequor::Vegetation::DisappearanceRadius, engine::Component) {
    members.Field("radius", &DisappearanceRadius::radius);
}

namespace Vequor::Vegetation {

float DisappearanceRadius::Radius() const {
    // At a world scale of (1, 1, 1) the sum is 3, so the default radius of 5 becomes 15.
    return radius * Dot(GetObject().WorldScale(), Vector3::One());
}

void DisappearanceRadius::SetRadius() {
    static const PropertyName kScale("_Scale");
    if (auto* renderer = GetObject().Get<Renderer>())
        renderer->Overrides().SetFloat(kScale, IsEnabled() ? Radius() : 0);
}

}  // namespace Vequor::Vegetation
