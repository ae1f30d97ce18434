/*
 * Merges many meshes into one in two passes. Their sub-meshes are first grouped by material and
 * each group is merged into a mesh of its own, then these merged meshes become the sub-meshes of
 * the target. The returned materials match the target's sub-meshes by index.
 */
#include "game/authoring/billboards/SmartCombineUtilities.h"

#include <algorithm>

#include "engine/base/Log.h"

using namespace engine;

namespace Vequor::BillboardSystem {

SmartMeshData::SmartMeshData(std::shared_ptr<Mesh> source,
                             std::vector<std::shared_ptr<Material>> sourceMaterials, const Matrix4& transform)
    : mesh(std::move(source)), materials(std::move(sourceMaterials)), transform(transform) {
    if (std::ssize(materials) == mesh->SubMeshCount()) return;
    LogWarning("SmartMeshData has incorrect number of materials. Resizing to match submesh count");
    // Padding adds null materials, and CombineMeshesSmart throws on reaching one, so a list that
    // is too short only warns here.
    materials.resize(mesh->SubMeshCount());
}

std::vector<std::shared_ptr<Material>> SmartCombineUtilities::CombineMeshesSmart(
    Mesh& mesh, std::span<const SmartMeshData> meshData) {
    std::vector<std::shared_ptr<Material>> materials;
    std::vector<std::vector<Mesh::Piece>> groups;  // by material
    for (const SmartMeshData& data : meshData) {
        for (int subMesh = 0; subMesh < data.mesh->SubMeshCount(); ++subMesh) {
            const std::shared_ptr<Material>& material = data.materials[subMesh];
            if (!material) throw Error("a sub-mesh of " + data.mesh->Path() + " has no material");
            // When find reaches the end, the index equals the size and marks a new material; both
            // lists then grow together.
            const std::size_t group = std::ranges::find(materials, material) - materials.begin();
            if (group == materials.size()) materials.push_back(material), groups.emplace_back();
            groups[group].push_back({data.mesh.get(), subMesh, data.transform});
        }
    }
    // Sized once, because subMeshes keeps pointers to the elements.
    std::vector<Mesh> merged(groups.size());
    std::vector<Mesh::Piece> subMeshes;
    for (std::size_t i = 0; i < groups.size(); ++i) {
        merged[i].Combine(groups[i]);
        subMeshes.push_back({&merged[i], 0, {}});
    }
    mesh.Combine(subMeshes, false);
    return materials;
}

}  // namespace Vequor::BillboardSystem
