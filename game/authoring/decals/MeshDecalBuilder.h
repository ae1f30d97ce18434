#pragma once

#include <memory>

#include "engine/base/Curve.h"
#include "engine/graphics/Mesh.h"
#include "game/render/decals/MeshDecalGeometry.h"

namespace Vequor::DecalSystem {

/// Where a decal fades out.
struct FalloffSettings {
    ENGINE_RECORD(FalloffSettings)
    bool falloffByHeight = false;
    engine::Curve heightFalloffCurve = engine::Curve::Linear(0, 1, 1, 0);  // of |y|
    bool falloffByAngle = false;
    engine::Curve angleFalloffCurve = engine::Curve::EaseInOut(0, 1, 180, 0);  // of the degrees from up
    bool falloffOnOpenEdges = false;

    /// A vertex's opacity, 0..1.
    float ApplyFalloff(engine::Vector3 position, engine::Vector3 normal, bool isBorder) const;
};

/// Cuts a decal out of the geometry that receives it. All is in the decal's space: it projects along -y, and its
/// texture spans x and z from -1 to 1.
class MeshDecalBuilder {
public:
    /// `originMesh` needs normals, and has to outlive the builder.
    explicit MeshDecalBuilder(const engine::Mesh& originMesh) : originMesh(originMesh) {}

    engine::Bounds Bounds = {{}, engine::Vector3::One()};
    float AngleThreshold = 120;        // degrees from up; steeper faces receive nothing
    engine::Rect Rect = {0, 0, 1, 1};  // in the texture
    engine::Color Color;
    float PushDistance = 0.001f;  // along the smooth normals
    bool IsSmoothNormals = false;
    DecalSystem::FalloffSettings FalloffSettings;

    /// Texture coordinate set 0 holds u, v and the falloff. Null when nothing lies in the box. Without
    /// `boundsByMesh` the mesh's bounds also enclose the box.
    std::shared_ptr<engine::Mesh> CreateMesh(std::string_view name, bool boundsByMesh);
    /// Of the last mesh, if it fades on them.
    const std::vector<Edge>& OpenEdges() const { return openEdges; }

private:
    void ProcessMesh();
    void CropMeshByBounds();
    void AddPolygon(const MeshDecalPolygon& polygon);
    void GenerateTexCoords();
    void PushByNormals();
    void ApplyFalloffs();
    void RemoveInvisibleTriangles();

    const engine::Mesh& originMesh;
    std::vector<Vertex> vertices;
    std::vector<engine::Vector3> smoothNormals, uvsAndFalloffs;
    std::vector<std::uint32_t> indices;
    std::vector<Edge> openEdges;
};

}  // namespace Vequor::DecalSystem
