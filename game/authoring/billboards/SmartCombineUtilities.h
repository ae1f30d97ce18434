#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"

namespace Vequor::BillboardSystem {

/// A mesh to combine, with one material for each of its sub-meshes.
struct SmartMeshData {
    /// Another number of materials is cut or padded, with a warning.
    SmartMeshData(std::shared_ptr<engine::Mesh> mesh,
                  std::vector<std::shared_ptr<engine::Material>> materials,
                  const engine::Matrix4& transform = {});
    SmartMeshData(std::shared_ptr<engine::Mesh> mesh,
                  std::vector<std::shared_ptr<engine::Material>> materials, engine::Vector3 position,
                  engine::Quaternion rotation = {}, engine::Vector3 scale = engine::Vector3::One())
        : SmartMeshData(std::move(mesh), std::move(materials),
                        engine::Matrix4::Compose(position, rotation, scale)) {}

    std::shared_ptr<engine::Mesh> mesh;
    std::vector<std::shared_ptr<engine::Material>> materials;
    engine::Matrix4 transform;
};

namespace SmartCombineUtilities {

/// Fills `mesh` with one sub-mesh for each distinct material, and returns those materials in the order of first
/// appearance. An engine::Error for a sub-mesh without a material.
std::vector<std::shared_ptr<engine::Material>> CombineMeshesSmart(engine::Mesh& mesh,
                                                                  std::span<const SmartMeshData> meshData);

}  // namespace SmartCombineUtilities
}  // namespace Vequor::BillboardSystem
