/*
 * Keeps a decal's renderer and mesh in step with its sprite, colour and sorting order. Enabling
 * calls the virtual UpdateDecal: the base sets the sorting, and the screen space version then
 * creates its box if needed, writes colour and tiling into the vertices and hands the mesh to the
 * renderer. Disabling empties and drops the mesh, so the next update builds a new one. Changed
 * fields show only after another UpdateDecal.
 */
#include "game/render/decals/DecalBase.h"

#include "engine/base/Format.h"
#include "engine/scene/World.h"
#include "game/util/scene/GraphicsExtensions.h"
#include "game/util/scene/SceneExtensions.h"

using namespace engine;

ENGINE_MEMBERS(Vequor::DecalSystem::DecalBase, engine::Component) {
    members.Field("color", &DecalBase::color);
    members.Field("sortingOrder", &DecalBase::sortingOrder);
    members.Field("sprite", &DecalBase::sprite);
}
ENGINE_MEMBERS(Vequor::DecalSystem::ScreenSpaceDecal, Vequor::DecalSystem::DecalBase) {}

namespace Vequor::DecalSystem {

// Even the const queries that come through here, such as IsValid and VertexCount, add a
// MeshRenderer to an object without one.
MeshRenderer& DecalBase::Renderer() const {
    return SceneObjectExtensions::GetOrAddComponent<MeshRenderer>(GetObject());
}

void DecalBase::OnEnable() {
    NeedUpdate = true;
    UpdateDecal();
}

void DecalBase::OnDisable() {
    // The renderer may still hold this mesh, so it is emptied before the reference is dropped;
    // otherwise the decal's shape would remain there.
    if (decalMesh) decalMesh->Clear();
    decalMesh = nullptr;
}

void DecalBase::UpdateDecal() {
    Renderer().SetSortingLayer(SortingLayerByName("Decal"));
    Renderer().SetSortingOrder(sortingOrder);
}

void DecalBase::RebuildAllDecals() {
    for (DecalBase* decal : World::Current().FindAll<DecalBase>()) {
        decal->NeedUpdate = true;
        decal->UpdateDecal();
    }
}

void DecalBase::FixDecalSizeRatio() {
    const std::shared_ptr<Texture> texture = CurrentTexture();
    if (!texture) return;
    // A sprite may cover only part of its texture, so its own size decides the proportions.
    const Vector2 size = sprite ? sprite->Size() : texture->Size();
    const Vector3 scale = GetObject().LocalScale();
    // A sprite of 200 by 100 on scales x 1 and z 3 has a sum of 4 and a width share of 2/3, which
    // gives x 2.67 and z 1.33. The y scale, the depth of the projection, stays.
    const float sum = scale.x + scale.z, widthShare = size.x / (size.x + size.y);
    GetObject().SetLocalScale({sum * widthShare, scale.y, sum * (1 - widthShare)});
}

int DecalBase::VertexCount() const {
    return IsValid() ? static_cast<int>(Renderer().SharedMesh()->VertexCount()) : 0;
}

int DecalBase::TrianglesCount() const {
    return IsValid() ? MeshExtensions::GetTriangleCount(*Renderer().SharedMesh()) : 0;
}

std::shared_ptr<Texture> DecalBase::CurrentTexture() const {
    if (sprite) return sprite->Texture();
    const std::shared_ptr<Material>& material = Renderer().SharedMaterial();
    return material ? material->MainTexture() : nullptr;
}

std::string DecalBase::SpriteName() const {
    if (sprite) return std::string(sprite->Name());
    const std::shared_ptr<Texture> texture = CurrentTexture();
    return std::string(texture ? texture->Name() : "None");
}

std::string DecalBase::MeshName() const {
    return Format("{0} [{1}] {2}", GetObject().Name(), SpriteName(), static_cast<int>(Id().slot));
}

void ScreenSpaceDecal::UpdateDecal() {
    DecalBase::UpdateDecal();
    // The box has the same shape for any sprite, so later updates keep it and replace only what
    // its vertices carry.
    if (!decalMesh) decalMesh = GenerateDecalMesh();
    // Colour and tiling travel in the vertices, so the material needs no change for a single
    // decal.
    decalMesh->SetColors(std::vector(decalMesh->VertexCount(), ToColor32(color)));
    decalMesh->SetUv(0, std::vector(decalMesh->VertexCount(), GetTilingOffset(sprite.get())));
    decalMesh->SetPath(MeshName());
    Renderer().SetSharedMesh(decalMesh);
    NeedUpdate = false;
}

Vector4 ScreenSpaceDecal::GetTilingOffset(const Sprite* sprite) {
    // This is the identity: scale 1 and offset 0 leave the coordinates as they are. A sprite on
    // the right half of its texture, if not packed, gives {0.5, 1, 0.5, 0} instead.
    if (!sprite || sprite->IsPacked()) return {1, 1, 0, 0};
    const Rect rect = sprite->RelativeRect();
    return {rect.width, rect.height, rect.x, rect.y};
}

std::shared_ptr<Mesh> ScreenSpaceDecal::GenerateDecalMesh() {
    // The box reaches from -1 to 1 on each axis, so its edges are 2 units long before the object's
    // scale.
    static constexpr Vector3 defaultVertices[] = {{-1, -1, -1}, {1, -1, -1}, {1, 1, -1}, {-1, 1, -1},
                                                  {-1, 1, 1},   {1, 1, 1},   {1, -1, 1}, {-1, -1, 1}};
    // Twelve triangles, two for each side, share the eight corners.
    static constexpr std::uint32_t kIndices[] = {0, 2, 1, 0, 3, 2, 2, 3, 4, 2, 4, 5, 1, 2, 5, 1, 5, 6,
                                                 0, 7, 4, 0, 4, 3, 5, 4, 7, 5, 7, 6, 0, 6, 7, 0, 1, 6};
    const auto mesh = std::make_shared<Mesh>();
    mesh->SetVertices(defaultVertices);
    mesh->SetIndices(kIndices);
    // All corners get the same normal and tangent, which describe the plane the sprite is
    // projected onto and not the sides of the box.
    mesh->SetNormals(std::vector(mesh->VertexCount(), Vector3::Up()));
    mesh->SetTangents(std::vector(mesh->VertexCount(), Vector4{0, 0, 1, 1}));
    mesh->RecalculateBounds();
    return mesh;
}

}  // namespace Vequor::DecalSystem
