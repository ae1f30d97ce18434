#pragma once

#include "engine/scene/Layers.h"
#include "game/authoring/decals/MeshDecalBuilder.h"
#include "game/render/decals/DecalBase.h"

namespace Vequor::DecalSystem {

/// A decal as a mesh that is cut from the scene's static geometry. It is built while authoring only (see
/// AuthoringScope); the running game draws what was stored.
class MeshDecal : public DecalBase {
    ENGINE_CLASS(MeshDecal)
public:
    /// Flat is one quad, tilted to the surface under the box's centre.
    ENGINE_NESTED_ENUM(DecalType, Cropped = 0, Flat = 1)
    /// Which levels of a LodGroup receive the decal.
    ENGINE_NESTED_ENUM(LodsMode, UseAll = 0, UseFirst = 1, UseLast = 2, IgnoreAll = 3)

    DecalType decalType = DecalType::Cropped;
    engine::LayerMask layerMask = 1;
    LodsMode lodsMode = LodsMode::UseFirst;
    bool castOnlyOnStaticObjects = true;
    bool ignoreByQueueThreshold = true;
    int queueThreshold = 2450;  // materials from this render queue on receive nothing
    float angleThreshold = 90;  // degrees
    float pushDistance = 0.001f;
    bool smoothNormals = false;
    FalloffSettings falloffSettings;

    void UpdateDecal() override;
    /// Null when there is nothing to project onto.
    virtual std::shared_ptr<engine::Mesh> BuildDecalMesh();
    /// The renderers that the decal falls on.
    std::vector<engine::MeshRenderer*> AffectedMeshFilters() const;
    /// Whether one of those has moved since the last build.
    bool AffectedMeshFiltersHasBeenTransformed() const;
    const std::vector<Edge>& OpenEdges() const { return openEdges; }

protected:
    void OnLateFrame() override;

private:
    std::vector<const engine::Renderer*> GetExcludedMeshFiltersByLods() const;
    /// All of these renderers that receives the decal, in the decal's space.
    std::shared_ptr<engine::Mesh> GetCombinedMesh(std::span<engine::MeshRenderer* const> affected) const;
    std::shared_ptr<engine::Mesh> BuildCroppedMesh(const engine::Mesh& combinedMesh);
    std::shared_ptr<engine::Mesh> BuildFlatMesh(const engine::Mesh& combinedMesh) const;

    std::vector<Edge> openEdges;
    // The transform versions at the last build: its own, and those of the objects that it fell on
    std::uint32_t builtAtTransform = 0;
    std::vector<std::pair<engine::Handle<engine::SceneObject>, std::uint32_t>> receivers;
};

}  // namespace Vequor::DecalSystem
