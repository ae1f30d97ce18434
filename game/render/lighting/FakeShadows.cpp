/*
 * Registers itself as a render pass on enabling; the pass redraws the renderers in the layer mask
 * with the mask material.
 */
#include "game/render/lighting/FakeShadows.h"

#include "engine/graphics/Material.h"

using namespace engine;

ENGINE_MEMBERS(FakeShadows, engine::Component) {
    members.Field("layerMask", &FakeShadows::layerMask);
    members.Required("shadowsMaskMaterial", &FakeShadows::shadowsMaskMaterial);
}

void FakeShadows::OnEnable() {
    if (Graphics::Exists()) Graphics::Current().Add(this);
}

void FakeShadows::OnDisable() {
    // Graphics was given a plain pointer, so it must not stay registered.
    if (Graphics::Exists()) Graphics::Current().Remove(this);
}

void FakeShadows::Execute(PassContext& context) {
    context.DrawRenderers(layerMask, *shadowsMaskMaterial);
}
