/*
 * Prepares the renderers of one trunk or branch for the bake. Init collects the renderers that
 * show a mesh and gives each a copy of it in which every vertex carries the part's pivot and its
 * direction, scaled to its length; the shared mesh stays as it was.
 */
#include "game/authoring/vegetation/VegetationPart.h"

#include "game/authoring/vegetation/VegetationSettings.h"

using namespace engine;

ENGINE_MEMBERS(Vequor::Vegetation::VegetationPart, engine::Component) {
    members.Field("type", &VegetationPart::type);
    members.Field("length", &VegetationPart::length);
}

namespace Vequor::Vegetation {

void VegetationPart::InitRenderers() {
    renderers.clear();
    for (MeshRenderer* renderer : GetObject().GetAllInChildren<MeshRenderer>()) {
        if (renderer->IsEnabled() && renderer->SharedMesh()) renderers.push_back(renderer);
    }
}

void VegetationPart::InitLength() {
    InitRenderers();
    // The minimum keeps the length, and with it the direction, from being zero.
    length = 0.01f;
    for (const Handle<MeshRenderer>& renderer : renderers)
        length = std::max(length, renderer->WorldBounds().Max().z);
}

void VegetationPart::Init(const SceneObject& root) {
    InitRenderers();
    const Matrix4 toRoot = root.WorldToLocal() * GetObject().LocalToWorld();
    const Vector3 pivot = toRoot.Translation(), direction = toRoot.Direction(Vector3::Forward() * length);
    // ProcessMesh tells trunks from branches by the sign of this value.
    const float trunkFlag = type == VegetationPartType::Trunk ? -1 : 0;
    for (const Handle<MeshRenderer>& renderer : renderers) {
        const std::shared_ptr<Mesh> stream = renderer->SharedMesh()->Copy();
        const std::size_t count = stream->VertexCount();
        // ProcessMesh reads a colour for each vertex, so a mesh without any gets full flutter in
        // green and no translucency in blue.
        if (stream->Colors().empty()) stream->SetColors(std::vector(count, Color32{0, 255, 0, 255}));
        stream->SetUv(VegetationSettings::PIVOTS_DESTINATION_UV,
                      std::vector(count, Vector4{pivot.x, pivot.y, pivot.z, 0}));
        stream->SetUv(VegetationSettings::DIRECTION_DESTINATION_UV,
                      std::vector(count, Vector4{direction.x, direction.y, direction.z, trunkFlag}));
        renderer->SetExtraVertices(stream);
    }
}

}  // namespace Vequor::Vegetation
