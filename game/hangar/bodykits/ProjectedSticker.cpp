/*
 * Draws a sticker by adding an overlay material to the renderers of the part that carries it.
 * OnStart finds the area above it, prepares the material and remembers the renderers, and
 * OnDestroy takes the same material off them again. Without an area nothing is covered, and so
 * nothing is removed.
 */
#include "game/hangar/bodykits/ProjectedSticker.h"

#include "engine/graphics/Renderer.h"
#include "engine/graphics/Texture.h"
#include "game/hangar/stage/OverlayMaterial.h"

using namespace engine;

namespace {

const PropertyName AREA_PROPERTY("_Area");

}  // namespace

ENGINE_MEMBERS(StickerArea, engine::Component) {
    members.Field("size", &StickerArea::size);
}
ENGINE_MEMBERS(ProjectedSticker, engine::Component) {
    members.Field("material", &ProjectedSticker::material);
    members.Field("picture", &ProjectedSticker::picture);
}

void ProjectedSticker::OnStart() {
    const auto* area = GetObject().GetInParents<StickerArea>();
    if (!area) return;
    const Vector3 center = area->GetObject().LocalPosition();
    // A copy of its own, since the picture and area set below belong to this sticker alone.
    material = material->Copy();
    material->SetMainTexture(picture);
    material->SetVector(AREA_PROPERTY, {center.x, center.y, center.z, area->size});

    // The part, and what is modelled in its space: the plates that better modules add.
    const SceneObject& part = *area->GetObject().Parent();
    covered = {part.Get<MeshRenderer>()};
    for (const SceneObject* child : part.Children()) {
        if (child->LocalPosition() == Vector3::Zero()) covered.emplace_back(child->Get<MeshRenderer>());
    }
    for (const auto& renderer : covered) {
        if (renderer) OverlayMaterial::Add(*renderer, material);
    }
}

void ProjectedSticker::OnDestroy() {
    // The handles are tested again because a renderer may be gone before the sticker.
    for (const auto& renderer : covered) {
        if (renderer) OverlayMaterial::Remove(*renderer, material);
    }
}
