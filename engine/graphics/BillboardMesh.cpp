/*
 * Keeps CPU arrays of quad vertices beside a dynamic mesh of the same size: Allocate creates both,
 * SetVertex fills the arrays, and Upload copies the used front part to the mesh.
 */
#include "engine/graphics/BillboardMesh.h"

namespace engine {

void BillboardMesh::Allocate(std::size_t vertexCount, std::span<const std::uint32_t> indices) {
    positions.assign(vertexCount, {});
    corners.assign(vertexCount, {});
    axes.assign(vertexCount, {});
    colors.assign(vertexCount, {});
    mesh = std::make_shared<Mesh>();
    mesh->MarkDynamic();
    mesh->SetVertices(positions);
    mesh->SetIndices(indices);
    mesh->SetColors(colors);
    // Slot 0 carries the texture coordinates in xy and the corner's offset in zw, which the
    // "Particle" vertex section reads as v.uv.
    mesh->SetUv(0, std::span<const Vector4>(corners));
    mesh->SetUv(1, std::span<const Vector4>(axes));
}

void BillboardMesh::Upload(std::size_t vertexCount, std::size_t quadCount) {
    // Six indices make one quad. This comes before the early return, so uploading 0 quads still
    // hides the previous ones.
    mesh->SetIndexLimit(quadCount * 6);
    if (vertexCount == 0) return;
    mesh->UpdateVertices(0, std::span(positions).first(vertexCount));
    mesh->UpdateColors(0, std::span(colors).first(vertexCount));
    mesh->UpdateUv(0, 0, std::span(corners).first(vertexCount));
    mesh->UpdateUv(1, 0, std::span(axes).first(vertexCount));
}

void SetBillboardProperties(Properties& properties, std::shared_ptr<Texture> texture, bool additive,
                            float glow) {
    static const PropertyName kBaseMap("_BaseMap"), kAdditive("_Additive"), kGlow("_Glow");
    properties.SetTexture(kBaseMap, std::move(texture));
    properties.SetFloat(kAdditive, additive ? 1 : 0);
    properties.SetFloat(kGlow, glow);
}

}  // namespace engine
