/*
 * Draws a sticker by adding extra material passes to the meshes of the vehicle it hangs on. At the
 * start it looks up to the BodykitController, then down from there to every StickerArea, and
 * Project adds the passes for each. They are noted in `passes`, which OnDestroy uses to take off
 * exactly what was added.
 */
#include "game/vehicle/bodykits/ProjectedSticker.h"

#include "engine/graphics/Renderer.h"
#include "engine/graphics/Texture.h"
#include "game/render/outline/OverlayMaterial.h"
#include "game/vehicle/bodykits/BodykitController.h"

using namespace engine;

namespace {

const PropertyName BASE_MAP("_BaseMap"), AREA("_Area"), FROM_ABOVE("_FromAbove");

}  // namespace

ENGINE_MEMBERS(StickerArea, engine::Component) {
    members.Field("size", &StickerArea::size);
    members.Field("fromAbove", &StickerArea::fromAbove);
}
ENGINE_MEMBERS(ProjectedSticker, engine::Component) {
    members.Required("material", &ProjectedSticker::material);
    members.Required("texture", &ProjectedSticker::texture);
}

// The search for areas begins at the controller's object, so the sticker may hang anywhere below
// it. Without a controller above, it shows nothing.
void ProjectedSticker::OnStart() {
    const auto* vehicle = GetObject().GetInParents<BodykitController>();
    if (!vehicle) return;
    for (const StickerArea* area : vehicle->GetObject().GetAllInChildren<StickerArea>(true))
        Project(*area);
}

// Each area gets its own copy of the material, since centre, size and direction are parameters of
// the material. All the meshes of that area share the copy. The area's object must have a parent,
// which is taken as the part.
void ProjectedSticker::Project(const StickerArea& area) {
    const Vector3 center = area.GetObject().LocalPosition();
    const auto projection = material->Copy();
    projection->SetTexture(BASE_MAP, texture);
    projection->SetVector(AREA, {center.x, center.y, center.z, area.size});
    projection->SetFloat(FROM_ABOVE, area.fromAbove ? 1 : 0);
    const auto cover = [&](const SceneObject& object) {
        auto* renderer = object.Get<MeshRenderer>();
        if (!renderer) return;
        OverlayMaterial::Add(*renderer, projection);
        passes.emplace_back(renderer, projection);
    };

    // The part, and what is modelled in its space: the plates that better modules add.
    const SceneObject& part = *area.GetObject().Parent();
    cover(part);
    // Only direct children at exactly zero share the part's origin, so the same centre fits them.
    // One at {0, 0.2, 0} is left out: there the projection would be shifted.
    for (const SceneObject* child : part.Children()) {
        if (child->LocalPosition() == Vector3::Zero()) cover(*child);
    }
}

void ProjectedSticker::OnDestroy() {
    for (const auto& [renderer, projection] : passes) {
        // The handle is tested because a renderer can be gone before the sticker is.
        if (renderer) OverlayMaterial::Remove(*renderer, projection);
    }
}
