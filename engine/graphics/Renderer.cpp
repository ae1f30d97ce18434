/*
 * Keeps the state that drawing reads from a renderer: its place in the RenderList, its materials
 * and mesh, and its cached world bounds. Enabling a renderer adds it to the list that SceneDrawer
 * walks, and disabling removes it. Materials and meshes are shared until an Own... call replaces
 * them with copies, which later calls return until a setter clears the flag. World bounds are
 * recomputed on demand, when the transform version has changed or BoundsChanged has reset the
 * stored one.
 */
#include "engine/graphics/Renderer.h"

#include <algorithm>

#include "engine/graphics/BakedLighting.h"
#include "engine/graphics/RenderList.h"

namespace engine {

RenderList& RenderList::Get() {
    // Never destroyed, so renderers that are disabled during static destruction still find the
    // list.
    static RenderList& list = *new RenderList;
    return list;
}

Renderer::Renderer() = default;
Renderer::~Renderer() = default;

void Renderer::OnEnable() {
    RenderList::Add(RenderList::Get().renderers, this);
    // Looked up once: moving the object below another anchor has no effect until it is enabled
    // again.
    probeAnchor = GetObject().GetInParents<LightProbeAnchor>();
}
void Renderer::OnDisable() {
    RenderList::Remove(RenderList::Get().renderers, this);
    // A renderer that is enabled again starts as unseen, so EndFrame calls OnVisible once a camera
    // sees it.
    visible = seen = false;
}

const std::shared_ptr<Material>& Renderer::SharedMaterial() const {
    static const std::shared_ptr<Material> none;
    return materials.empty() ? none : materials.front();
}
void Renderer::SetSharedMaterial(std::shared_ptr<Material> material) {
    if (materials.empty()) materials.emplace_back();
    materials.front() = std::move(material);
    ownsMaterials = false;
}
void Renderer::SetSharedMaterials(std::vector<std::shared_ptr<Material>> list) {
    materials = std::move(list);
    ownsMaterials = false;
}
std::span<const std::shared_ptr<Material>> Renderer::OwnMaterials() {
    if (!ownsMaterials) {
        // Empty slots stay empty, so that the indices still match the sub-meshes.
        for (auto& material : materials) {
            if (material) material = material->Copy();
        }
        ownsMaterials = true;
    }
    return materials;
}
const std::shared_ptr<Material>& Renderer::OwnMaterial() {
    OwnMaterials();
    return SharedMaterial();
}

const Bounds& Renderer::WorldBounds() const {
    const std::uint32_t version = GetObject().TransformVersion();
    if (boundsVersion != version) {
        boundsVersion = version;
        worldBounds = Transformed(LocalBounds(), GetObject().LocalToWorld());
    }
    return worldBounds;
}

void Renderer::SetLightmap(int index, Vector4 scaleOffset) {
    lightmap = index;
    lightmapScaleOffset = scaleOffset;
}

LightProbeAnchor* Renderer::ProbeAnchor() const {
    return usesLightProbes ? probeAnchor.Get() : nullptr;
}

// An unknown name is added: the first new one gets 1, the next 2. The sort key in SceneDrawer has
// room for 0 to 255; higher layers count as 255.
int SortingLayerByName(std::string_view name) {
    static auto& names = *new std::vector<std::string>{"Default"};
    const auto at = std::find(names.begin(), names.end(), name);
    if (at != names.end()) return static_cast<int>(at - names.begin());
    names.emplace_back(name);
    return static_cast<int>(names.size()) - 1;
}

void MeshRenderer::SetSharedMesh(std::shared_ptr<Mesh> value) {
    mesh = std::move(value);
    ownsMesh = false;
    BoundsChanged();
}
// To be called again before each later change to the mesh, since WorldBounds may have cached the
// old bounds in between.
const std::shared_ptr<Mesh>& MeshRenderer::OwnMesh() {
    if (mesh && !ownsMesh) mesh = mesh->Copy();
    ownsMesh = true;
    BoundsChanged();  // the caller is about to change it
    return mesh;
}
Bounds MeshRenderer::LocalBounds() const {
    return mesh ? mesh->GetBounds() : Bounds();
}

Bounds SkinnedMeshRenderer::LocalBounds() const {
    // Padded, since skinning moves vertices away from the bind pose.
    Bounds bounds = MeshRenderer::LocalBounds();
    // The centre stays; an extent of 2 becomes 3.
    bounds.extents *= 1.5f;
    return bounds;
}

}  // namespace engine

ENGINE_MEMBERS(engine::Renderer, engine::Component) {
    members.Field("materials", &Renderer::materials);
    members.Field("castsShadows", &Renderer::castsShadows);
    members.Field("receivesShadows", &Renderer::receivesShadows);
    members.Field("sortingLayer", &Renderer::sortingLayer);
    members.Field("sortingOrder", &Renderer::sortingOrder);
    members.Field("lightmap", &Renderer::lightmap);
    members.Field("lightmapScaleOffset", &Renderer::lightmapScaleOffset);
    members.Field("usesLightProbes", &Renderer::usesLightProbes);
}
ENGINE_MEMBERS(engine::MeshRenderer, engine::Renderer) {
    members.Field("mesh", &MeshRenderer::mesh);
    members.Field("extraVertices", &MeshRenderer::extraVertices);
}
ENGINE_MEMBERS(engine::SkinnedMeshRenderer, engine::MeshRenderer) {
    members.Field("joints", &SkinnedMeshRenderer::joints);
}
