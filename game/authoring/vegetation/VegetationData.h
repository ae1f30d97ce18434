#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/Renderer.h"
#include "game/authoring/vegetation/VegetationSettings.h"

namespace Vequor::Vegetation {

/// The level of detail in a mesh's name: 2 for "Fir_LOD2", -1 without one. An engine::Error for "_LOD" without digits.
int GetLODIndexByName(std::string_view name);

/// One baked mesh: all of a tree that has one level of detail and one material.
struct ProcessedData {
    std::shared_ptr<engine::Mesh> mesh;
    std::shared_ptr<engine::Material> material;
    int lod = -1;

    /// Writes the wind weights, masks and normals into the mesh.
    void ProcessMesh(const VegetationSettings& settings, const engine::Bounds& treeBounds) const;

private:
    void ApplyNormals(const VegetationSettings& settings) const;
};

/// One bake of the VegetationParts on and below `root`. While it lives, their renderers show extra vertex streams.
class VegetationData {
public:
    VegetationData(engine::SceneObject& root, const std::string& name, const VegetationSettings& settings);
    VegetationData(const VegetationData&) = delete;
    VegetationData& operator=(const VegetationData&) = delete;
    ~VegetationData();

    int TrunksRenderersCount() const { return trunksRenderersCount; }
    int BranchesRenderersCount() const { return branchesRenderersCount; }
    const std::vector<ProcessedData>& ResultDatas() const { return resultDatas; }

private:
    /// One sub-mesh of one renderer.
    struct MeshPart {
        std::shared_ptr<engine::Mesh> mesh;
        int subMesh;
        engine::Matrix4 toRoot;
        std::shared_ptr<engine::Material> material;
        int lod;
    };
    std::vector<engine::MeshRenderer*> InitParts();
    std::vector<MeshPart> ExtractMeshParts(std::span<engine::MeshRenderer* const> renderers) const;
    void Merge(std::vector<MeshPart> parts, const std::string& name);

    engine::Handle<engine::SceneObject> rootTransform;
    int trunksRenderersCount = 0, branchesRenderersCount = 0;
    std::vector<ProcessedData> resultDatas;
};

/// The distinct pivots of a baked mesh with their directions, for inspection.
struct VegetationDebugData {
    /// Stays empty, with a logged error, for a mesh that was not baked.
    explicit VegetationDebugData(const engine::Mesh* mesh);
    std::vector<engine::Vector3> pivots, directions;
};

}  // namespace Vequor::Vegetation
