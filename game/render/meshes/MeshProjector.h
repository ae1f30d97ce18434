#pragma once

#include <memory>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/Layers.h"

/// Drapes the mesh on its object over the colliders below it, along the object's -y axis. The result is an extra vertex
/// stream: the mesh asset stays as it is. Maps deform while they are packed, see BakedProjections.
class MeshProjector : public engine::Component {
    ENGINE_CLASS(MeshProjector)
public:
    /// Where a vertex's weight comes from. At weight 0 it snaps to the ground, at 1 it stays.
    ENGINE_NESTED_ENUM(InfluenceMap, None = 0, Position = 1, Color = 2, UV1 = 3, UV2 = 4, UV3 = 5, UV4 = 6)
    ENGINE_NESTED_ENUM(InfluenceChannel, X = 0, Y = 1, Z = 2, W = 3)

    engine::LayerMask layerMask = engine::kAllLayers;
    std::vector<engine::Handle<engine::Collider>> ignoredColliders;
    InfluenceMap influenceMap = InfluenceMap::None;
    InfluenceChannel influenceChannel = InfluenceChannel::Y;
    engine::Curve influenceCurve{{{0, 0, 1, 2}, {1, 1, 0, 0}}};  // of the position within the mesh's bounds
    bool invertInfluenceMap = false;
    // How far a ray reaches above and below a vertex
    float projectionRearDistance = 1, projectionFarDistance = 2;
    float offset = 0.01f;        // above the ground
    float normalsInfluence = 1;  // how much of the ground's normal a vertex takes

    void DeformMesh();
    /// DeformMesh on all projectors of the loaded scenes.
    static void UpdateAllProjectors();
    /// Shows a result that was stored.
    void SetDeformedMesh(std::shared_ptr<engine::Mesh> mesh);
    /// Gives the renderer a mesh of its own with the deformed bounds, so that it is culled by those.
    void UpdateBounds();
    /// For authoring: ignores only the colliders of its own object, or also those below it.
    void Reset();
    void IgnoreChildrenColliders();
    /// Null before DeformMesh, and when the mesh lacks the influence map.
    const std::shared_ptr<engine::Mesh>& DeformedMesh() const { return deformedMesh; }
    bool InfluenceMapIssue() const { return influenceMapIssue; }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    std::vector<engine::Vector4> InfluenceValues(const engine::Mesh& mesh) const;
    /// Both in the object's space.
    void Project(engine::Vector3& position, engine::Vector3& normal, float weight) const;

    std::shared_ptr<engine::Mesh> deformedMesh;
    bool influenceMapIssue = false;
};

/// Updates the bounds of all projectors in the LodGroup on its object.
class MeshProjectorLODGroup : public engine::Component {
    ENGINE_CLASS(MeshProjectorLODGroup)
public:
    /// Those on the renderers of all levels, each once, in level order.
    std::vector<MeshProjector*> MeshProjectors() const;
    void UpdateLODs();

protected:
    void OnEnable() override { UpdateLODs(); }
};
