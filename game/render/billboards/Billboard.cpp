/*
 * Builds a billboard's mesh from stored data and moves its texture coordinates to the view that
 * fits the camera. Enabling a renderer checks its asset and number, builds a mesh of its own and
 * then listens for cameras about to cull. On its turn among the frames, each such call rotates the
 * object, turns the resulting yaw into a view number and rewrites coordinate set 0. The asset's
 * stored mesh stays unchanged and is the base for each shift.
 */
#include "game/render/billboards/Billboard.h"

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/content/Template.h"
#include "engine/scene/World.h"
#include "game/util/scene/GraphicsExtensions.h"
#include "game/util/scene/SceneExtensions.h"

using namespace engine;

ENGINE_MEMBERS(ImpostorMesh) {
    members.Field("vertices", &ImpostorMesh::vertices);
    members.Field("uv", &ImpostorMesh::uv);
    members.Field("indices", &ImpostorMesh::indices);
}
ENGINE_MEMBERS(Vequor::BillboardSystem::BillboardsSO::BillboardMesh, ImpostorMesh) {
    members.Field("frameShift", &BillboardMesh::frameShift);
    members.Field("pivot", &BillboardMesh::pivot);
}
ENGINE_MEMBERS(ViewAtlasAsset, engine::Asset) {
    members.Field("material", &ViewAtlasAsset::material);
}
ENGINE_MEMBERS(Vequor::BillboardSystem::BillboardsSO, ViewAtlasAsset) {
    members.Field("sources", &BillboardsSO::sources);
    members.Field("atlasHeight", &BillboardsSO::atlasHeight);
    members.Field("extractOpacity", &BillboardsSO::extractOpacity);
    members.Field("atlasWidth", &BillboardsSO::atlasWidth);
    members.Field("frameWidth", &BillboardsSO::frameWidth);
    members.Field("mesh", &BillboardsSO::mesh);
    members.Field("skipFrames", &BillboardsSO::skipFrames);
}
ENGINE_MEMBERS(Vequor::BillboardSystem::BillboardRender, engine::Component) {
    members.Field("billboardsContainer", &BillboardRender::billboardsContainer);
    members.Field("billboardNumber", &BillboardRender::billboardNumber);
}

std::shared_ptr<Mesh> ImpostorMesh::Build(std::string_view name) const {
    const auto mesh = std::make_shared<Mesh>();
    mesh->SetPath(name);
    mesh->SetVertices(vertices);
    mesh->SetUv(0, uv);
    mesh->SetIndices(std::vector<std::uint32_t>(indices.begin(), indices.end()));
    mesh->RecalculateBounds();
    mesh->RecalculateNormals();
    mesh->RecalculateTangents();
    return mesh;
}

void ViewAtlasAsset::SetAtlases(std::shared_ptr<Texture> diffuse, std::shared_ptr<Texture> normals) {
    diffuseAtlas = std::move(diffuse);
    normalAtlas = std::move(normals);
    // Without a material the atlases are still kept, but nothing is bound to them.
    if (!material) return;
    // Binding to a copy leaves the original material untouched for its other users.
    material = material->Copy();
    material->SetTexture(PropertyName("_BaseMap"), diffuseAtlas);
    material->SetTexture(PropertyName("_NormalMap"), normalAtlas);
}

namespace Vequor::BillboardSystem {

float TurnTowards(SceneObject& object, Vector3 point, Vector3 up) {
    // Removing the part of the direction along `up` puts the target level with the object, so that
    // it turns without tilting.
    object.LookAt(object.Position() + ProjectOnPlane(point - object.Position(), up), up);
    const float yaw = object.LocalEulerAngles().y;
    // Only the local yaw survives; any local pitch or roll is reset to zero.
    object.SetLocalRotation(Quaternion::Euler(0, yaw, 0));
    return yaw;
}

void BillboardsSO::Validate() {
    // A frame of 2048 in an atlas of 1024 widens the atlas to 4096, which gives two views.
    if (frameWidth >= atlasWidth) atlasWidth = static_cast<TextureSize>(static_cast<int>(frameWidth) * 2);
    // BillboardUpdate takes a remainder by this number, so zero would be a division by zero.
    skipFrames = std::max(skipFrames, 1);
}

void BillboardRender::OnEnable() {
    static const PropertyName kFrameBlend("_FrameBlend");
    if (!billboardsContainer) return;
    const BillboardsSO& container = *billboardsContainer;
    if (billboardNumber < 0 || billboardNumber >= container.Count())
        return LogWarning("Can't load billboard");

    // Each renderer needs its own mesh, because FrameChanger writes the current view into its
    // texture coordinates.
    dynamicMesh = container.mesh[billboardNumber].Build(Format("{0}_mesh", container.Name()));
    dynamicMesh->MarkDynamic();
    auto& renderer = SceneObjectExtensions::GetOrAddComponent<MeshRenderer>(GetObject());
    renderer.SetSharedMesh(dynamicMesh);
    if (container.material) renderer.SetSharedMaterial(container.material);
    // No view has the number -1, so the first update without blending always writes the
    // coordinates.
    oldFrame = -1;
    randomRenderFrame = Random::Shared().Int(0, container.skipFrames);
    blendFrames =
        container.material && MaterialExtensions::GetFloat(*container.material, kFrameBlend, 0) > 0.5f;
    beforeCull.Enable();
}

void BillboardRender::BillboardUpdate(Camera& camera) {
    // With skipFrames 5 and a phase of 2, the updates fall on frames 2, 7, 12 and so on.
    if (!dynamicMesh || World::Current().FrameCount() % billboardsContainer->skipFrames != randomRenderFrame)
        return;
    const float yaw = TurnTowards(GetObject(), camera.GetObject().Position(), GetObject().Up());
    // Adding half a view makes the truncation below pick the nearest one. With 8 views, yaw 30
    // gives 52.5 / 360 * 8 = 1.17, so view 1; when blending it gives 0.67, so view 0 with 0.67 of
    // the next. Yaw 340 without blending gives view 8, a shift by the whole atlas, which a
    // repeating texture shows as view 0.
    const float view =
        (blendFrames ? yaw : yaw + billboardsContainer->Delta()) / 360 * billboardsContainer->FrameCount();
    const int frame = TruncateToInt(view);
    // The blend weight changes with the slightest turn, so blending rewrites the coordinates on
    // each update, while whole views are written only when the number changes.
    if (blendFrames)
        FrameChanger(frame, view - frame);
    else if (std::exchange(oldFrame, frame) != frame)
        FrameChanger(frame, 0);
}

void BillboardRender::FrameChanger(int frame, float blend) {
    // Shifts start from the stored coordinates, not from those in the mesh, so they don't
    // accumulate.
    const BillboardsSO::BillboardMesh& original = billboardsContainer->mesh[billboardNumber];
    uvShift.clear();
    for (const Vector2 uv : original.uv)
        uvShift.push_back({uv.x + original.frameShift * frame, uv.y, original.frameShift, blend});
    dynamicMesh->SetUv(0, uvShift);
}

}  // namespace Vequor::BillboardSystem
