/*
 * Turns a receiving mesh into a decal mesh: faces that look up towards the decal are kept, cut to
 * its box and welded, then given texture coordinates, a push off the surface and a fade. The
 * stages hand their results on through the members, where the smooth normals and texture
 * coordinates run parallel to the vertices. After welding, no stage here adds or removes a vertex,
 * which keeps these lists aligned.
 */
#include "game/authoring/decals/MeshDecalBuilder.h"

#include <algorithm>

using namespace engine;

ENGINE_MEMBERS(Vequor::DecalSystem::FalloffSettings) {
    members.Field("falloffByHeight", &FalloffSettings::falloffByHeight);
    members.Field("heightFalloffCurve", &FalloffSettings::heightFalloffCurve);
    members.Field("falloffByAngle", &FalloffSettings::falloffByAngle);
    members.Field("angleFalloffCurve", &FalloffSettings::angleFalloffCurve);
    members.Field("falloffOnOpenEdges", &FalloffSettings::falloffOnOpenEdges);
}

namespace Vequor::DecalSystem {

float FalloffSettings::ApplyFalloff(Vector3 position, Vector3 normal, bool isBorder) const {
    // The factors multiply, so a border vertex that fades is 0 whatever the curves give, and two
    // curves at 0.5 yield 0.25. Clamping holds a curve that overshoots within 0..1.
    float falloff = falloffOnOpenEdges && isBorder ? 0 : 1;
    if (falloffByAngle) falloff *= Clamp01(angleFalloffCurve.At(Angle(Vector3::Up(), normal)));
    if (falloffByHeight) falloff *= Clamp01(heightFalloffCurve.At(std::abs(position.y)));
    return falloff;
}

std::shared_ptr<Mesh> MeshDecalBuilder::CreateMesh(std::string_view name, bool boundsByMesh) {
    ProcessMesh();
    // Also the case when faces lay in the box but all of them faded out.
    if (indices.empty()) return nullptr;
    std::vector<Vector3> positions, normals;
    for (const Vertex& vertex : vertices) {
        positions.push_back(vertex.position);
        normals.push_back(vertex.normal);
    }
    const auto mesh = std::make_shared<Mesh>();
    mesh->SetPath(name);
    mesh->SetVertices(positions);
    mesh->SetNormals(IsSmoothNormals ? smoothNormals : normals);
    mesh->SetUv(0, uvsAndFalloffs);
    mesh->SetColors(std::vector(vertices.size(), ToColor32(Color)));
    mesh->SetIndices(indices);
    mesh->RecalculateTangents();
    mesh->RecalculateBounds();
    if (!boundsByMesh) {
        Bounds.Include(mesh->GetBounds());
        mesh->SetBounds(Bounds);
    }
    return mesh;
}

void MeshDecalBuilder::ProcessMesh() {
    CropMeshByBounds();
    MeshDecalUtility::Weld(vertices, indices);
    // Has to follow the weld, since the normals are looked up by the index of the welded vertex.
    smoothNormals = MeshDecalUtility::CalculateSmoothNormals(vertices);
    // Comes before the push, so that moving a vertex doesn't shift its u and v, and before the
    // falloffs, which overwrite the third coordinate.
    GenerateTexCoords();
    PushByNormals();
    ApplyFalloffs();
    RemoveInvisibleTriangles();
}

void MeshDecalBuilder::CropMeshByBounds() {
    vertices.clear();
    indices.clear();
    if (originMesh.VertexCount() == 0) return;
    if (originMesh.Normals().empty()) throw Error("a mesh without normals can't receive a decal");
    const AABB box(Bounds);
    // The broad phase collapses the triangles whose bounding boxes miss the decal's.
    std::vector<std::uint32_t> triangles = originMesh.Triangles();
    std::vector<Vector2> planarUvs(originMesh.VertexCount());
    DecalBuilderJob{originMesh.Vertices(), triangles, planarUvs, box}.Execute();

    const auto vertex = [&](std::size_t i) {
        return Vertex{originMesh.Vertices()[triangles[i]], originMesh.Normals()[triangles[i]]};
    };
    for (std::size_t i = 0; i < triangles.size(); i += 3) {
        // Two equal leading indices mark a triangle that the broad phase collapsed.
        if (triangles[i] == triangles[i + 1]) continue;
        const Vertex a = vertex(i), b = vertex(i + 1), c = vertex(i + 2);
        // The winding decides the side: (0, 0, 0), (0, 0, 1), (1, 0, 0) is 0 degrees from up, and
        // the reverse order is 180, which the default of 120 drops.
        if (Angle(Vector3::Up(), Cross(b.position - a.position, c.position - a.position)) > AngleThreshold)
            continue;
        MeshDecalPolygon polygon = {{a, b, c}};
        if (!box.IsTrisInside(a.position, b.position, c.position)) polygon.ClipToBox(Bounds);
        AddPolygon(polygon);
    }
}

void MeshDecalBuilder::AddPolygon(const MeshDecalPolygon& polygon) {
    // A fan around corner 0: five corners give (0, 1, 2), (0, 2, 3) and (0, 3, 4), fewer than
    // three give nothing. Corners are stored anew for each triangle and left to Weld to merge.
    for (std::size_t k = 2; k < polygon.vertices.size(); ++k) {
        for (const std::size_t i : {std::size_t{0}, k - 1, k}) {
            indices.push_back(static_cast<std::uint32_t>(vertices.size()));
            vertices.push_back(polygon.vertices[i]);
        }
    }
}

void MeshDecalBuilder::GenerateTexCoords() {
    uvsAndFalloffs.clear();
    for (const Vertex& vertex : vertices) {
        // With a Rect of {0.5, 0, 0.5, 1}, x = 0 gives u = 0.75.
        uvsAndFalloffs.push_back({Rect.x + Rect.width * (0.5f + 0.5f * vertex.position.x),
                                  Rect.y + Rect.height * (0.5f + 0.5f * vertex.position.z), 1});
    }
}

void MeshDecalBuilder::PushByNormals() {
    // The smooth normals steer the push even when IsSmoothNormals is false; that flag only picks
    // the normals to store.
    for (std::size_t i = 0; i < vertices.size(); ++i)
        vertices[i].position += smoothNormals[i] * PushDistance;
}

void MeshDecalBuilder::ApplyFalloffs() {
    openEdges.clear();
    if (FalloffSettings.falloffOnOpenEdges) openEdges = MeshDecalUtility::GetOpenEdges(vertices, indices);
    const std::vector<bool> border = MeshDecalUtility::GetBorderVertices(vertices, openEdges);
    for (std::size_t i = 0; i < vertices.size(); ++i)
        uvsAndFalloffs[i].z = FalloffSettings.ApplyFalloff(vertices[i].position, smoothNormals[i], border[i]);
}

void MeshDecalBuilder::RemoveInvisibleTriangles() {
    constexpr float kInvisible = 0.001f;
    if (!FalloffSettings.falloffOnOpenEdges && !FalloffSettings.falloffByAngle) return;
    std::vector<std::uint32_t> visible;
    for (auto first = indices.begin(); first != indices.end(); first += 3) {
        // One visible corner keeps the whole triangle. Only indices are dropped, so the vertex
        // lists stay aligned.
        if (std::any_of(first, first + 3, [&](std::uint32_t i) { return uvsAndFalloffs[i].z >= kInvisible; }))
            visible.insert(visible.end(), first, first + 3);
    }
    indices = std::move(visible);
}

}  // namespace Vequor::DecalSystem
