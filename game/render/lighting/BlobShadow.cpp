/*
 * Draws the shadow anew for each camera through the callback that is active while the component is
 * enabled. Draw finds the ground below the anchor, tilts the mesh to it, and lowers the alpha with
 * the distance.
 */
#include "game/render/lighting/BlobShadow.h"

#include "engine/physics/Queries.h"
#include "game/util/scene/GraphicsExtensions.h"
#include "game/util/scene/SceneExtensions.h"

using namespace engine;

ENGINE_MEMBERS(BlobShadow, engine::Component) {
    members.Field("shader", &BlobShadow::shader);
    members.Field("mesh", &BlobShadow::mesh);
    members.Field("shadowMask", &BlobShadow::shadowMask);
    members.Field("parent", &BlobShadow::parent);
    members.Field("anchorName", &BlobShadow::anchorName);
    members.Field("raycast", &BlobShadow::raycast);
    members.Field("height", &BlobShadow::height);
    members.Field("layerMask", &BlobShadow::layerMask);
    members.Field("minDistance", &BlobShadow::minDistance);
    members.Field("maxDistance", &BlobShadow::maxDistance);
    members.Field("color", &BlobShadow::color);
}

void BlobShadow::OnEnable() {
    // The search runs only here, so a changed parent or anchor name counts from the next enabling.
    anchor = parent ? TransformExtensions::FindRecursive(*parent, anchorName) : nullptr;
    beforeCamera.Enable();
}

const std::shared_ptr<Material>& BlobShadow::Material() {
    if (!material && shader) {
        material = std::make_shared<engine::Material>(shader);
        // The mask is set once, when the material is made; the colour is set again at each draw.
        material->SetTexture(ShaderParam::MainTex, shadowMask);
    }
    return material;
}

void BlobShadow::Draw(Camera& camera) {
    // This comes before the flag is reset, so previews leave IsVisible as it was.
    if (camera.kind == CameraKind::Preview) return;
    isVisible = false;
    if (!mesh || !Material()) return;

    const Vector3 origin = (anchor ? *anchor : GetObject()).Position() + Vector3::Up() * HEIGHT_COMPENSATE;
    const float reach = maxDistance + HEIGHT_COMPENSATE;
    Vector3 ground = {origin.x, height, origin.z}, normal = Vector3::Up();
    if (raycast) {
        const std::optional<RayHit> hit = CastRay(origin, -Vector3::Up(), reach, layerMask, Triggers::Ignore);
        if (!hit) return;
        ground.y = hit->point.y;
        normal = hit->normal;
    }
    const float distance = Distance(origin, ground);
    if (distance >= reach) return;

    blobMatrix =
        Matrix4::Compose(ground, Quaternion::FromTo(Vector3::Up(), normal), GetObject().LocalScale());
    // The raised start is taken off again. With the defaults, an anchor 1.25 above the ground
    // gives a fade of 0.5, so half of the alpha remains.
    const float fade = InverseLerp(minDistance, maxDistance, distance - HEIGHT_COMPENSATE);
    material->SetColor(ShaderParam::Color, {color.r, color.g, color.b, color.a * (1 - fade)});
    camera.Draw(mesh, blobMatrix, material, GetObject().Layer());
    isVisible = true;
}
