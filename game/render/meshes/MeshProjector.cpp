/*
 * Moves the vertices of a mesh towards the colliders below them. DeformMesh gets a weight for each
 * vertex from InfluenceValues, passes it through Project and gives the result to the renderer as
 * extra vertices, so the source vertices stay unchanged. The result is kept in deformedMesh, which
 * SetDeformedMesh can also fill from outside; disabling takes it off the renderer and enabling
 * puts it back. MeshProjectorLODGroup brings the bounds of a whole LodGroup up to date with its
 * projectors.
 */
#include "game/render/meshes/MeshProjector.h"

#include <algorithm>

#include "engine/graphics/LodGroup.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Queries.h"
#include "engine/scene/World.h"
#include "game/util/math/GeometryExtensions.h"

using namespace engine;

ENGINE_MEMBERS(MeshProjector, engine::Component) {
    members.Field("layerMask", &MeshProjector::layerMask);
    members.Field("ignoredColliders", &MeshProjector::ignoredColliders);
    members.Field("influenceMap", &MeshProjector::influenceMap);
    members.Field("influenceChannel", &MeshProjector::influenceChannel);
    members.Field("influenceCurve", &MeshProjector::influenceCurve);
    members.Field("invertInfluenceMap", &MeshProjector::invertInfluenceMap);
    members.Field("projectionRearDistance", &MeshProjector::projectionRearDistance);
    members.Field("projectionFarDistance", &MeshProjector::projectionFarDistance);
    members.Field("offset", &MeshProjector::offset);
    members.Field("normalsInfluence", &MeshProjector::normalsInfluence);
}
ENGINE_MEMBERS(MeshProjectorLODGroup, engine::Component) {}

void MeshProjector::DeformMesh() {
    auto* const renderer = GetObject().Get<MeshRenderer>();
    if (!IsEnabled() || !renderer || !renderer->SharedMesh()) return;
    Mesh& mesh = *renderer->SharedMesh();
    // Position weights are measured against these bounds, so they must first fit the undeformed
    // vertices.
    mesh.RecalculateBounds();
    const std::vector<Vector4> influences = InfluenceValues(mesh);
    // Each vertex needs a value. If the chosen UV set or the colours do not supply that many, the
    // result is null and the renderer loses its extra vertices.
    influenceMapIssue = influences.size() != mesh.VertexCount();
    deformedMesh = influenceMapIssue ? nullptr : std::make_shared<Mesh>();
    if (deformedMesh) {
        std::vector<Vector3> positions(mesh.Vertices().begin(), mesh.Vertices().end());
        std::vector<Vector3> normals(mesh.Normals().begin(), mesh.Normals().end());
        // Vertices without a normal get one that points up.
        normals.resize(positions.size(), Vector3::Up());
        for (std::size_t i = 0; i < positions.size(); ++i) {
            const float weight =
                VectorsExtensions::Components(influences[i]).at(static_cast<std::size_t>(influenceChannel));
            Project(positions[i], normals[i], Clamp01(weight));
        }
        deformedMesh->SetVertices(positions);
        deformedMesh->SetNormals(normals);
        deformedMesh->RecalculateBounds();
    }
    renderer->SetExtraVertices(deformedMesh);
}

std::vector<Vector4> MeshProjector::InfluenceValues(const Mesh& mesh) const {
    // The UV enumerators are consecutive, so UV1 reads set 0 and UV4 reads set 3.
    if (influenceMap >= InfluenceMap::UV1 && influenceMap <= InfluenceMap::UV4)
        return mesh.Uv4(static_cast<int>(influenceMap) - static_cast<int>(InfluenceMap::UV1));
    std::vector<Vector4> values;
    if (influenceMap == InfluenceMap::Position) {
        for (const Vector3 vertex : mesh.Vertices()) {
            const Vector3 relative = BoundsExtensions::RelativePosition(mesh.GetBounds(), vertex);
            values.push_back({influenceCurve.At(relative.x), influenceCurve.At(relative.y),
                              influenceCurve.At(relative.z), 0});
        }
    } else if (influenceMap == InfluenceMap::Color) {
        for (const Color32 color : mesh.Colors())
            values.push_back(std::bit_cast<Vector4>(ToColor(color)));
    } else {
        // Other modes weigh every vertex 0, which Project turns into full projection unless the
        // map is inverted.
        values.resize(mesh.VertexCount());
    }
    return values;
}

void MeshProjector::Project(Vector3& position, Vector3& normal, float weight) const {
    constexpr float kMinHitDistance = 0.001f;
    const SceneObject& object = GetObject();
    const Vector3 from = object.PointToWorld(position),
                  down = Normalized(object.VectorToWorld(-Vector3::Up()));
    std::vector<RayHit> hits;
    // The ray starts behind the vertex, against the object's own down direction, so that ground
    // above the vertex is found too.
    CastRayAll(from - down * projectionRearDistance, down, projectionRearDistance + projectionFarDistance,
               hits, layerMask, Triggers::Ignore);
    // Ignored colliders are passed over without ending the search, so ground behind them still
    // counts.
    const auto hit = std::ranges::find_if(
        hits, [&](const RayHit& h) { return !std::ranges::count(ignoredColliders, h.collider); });
    if (hit == hits.end() || hit->distance <= kMinHitDistance) return;

    const bool isBuried = hit->distance < projectionRearDistance;
    // A hit before the rear distance means that the vertex lies under the surface, and it is
    // lifted out fully whatever its weight. Otherwise weight 0.25 gives t = 0.75, or 0.25 when
    // inverted.
    const float t = isBuried ? 1 : invertInfluenceMap ? weight : 1 - weight;
    const Vector3 ownNormal = object.DirectionToWorld(normal), blended = Lerp(ownNormal, hit->normal, t);
    // The offset shrinks with t, so a vertex with t = 0 stays put. With t = 0.5 and offset 0.1 it
    // goes halfway to the hit, plus 0.05 along the blended normal.
    position = object.PointToLocal(Lerp(from, hit->point, t) + blended * (offset * t));
    normal = object.DirectionToLocal(Lerp(ownNormal, blended, normalsInfluence));
}

void MeshProjector::UpdateAllProjectors() {
    for (MeshProjector* projector : World::Current().FindAll<MeshProjector>())
        projector->DeformMesh();
}

void MeshProjector::SetDeformedMesh(std::shared_ptr<Mesh> mesh) {
    deformedMesh = std::move(mesh);
    if (auto* renderer = GetObject().Get<MeshRenderer>()) renderer->SetExtraVertices(deformedMesh);
}

void MeshProjector::UpdateBounds() {
    auto* const renderer = GetObject().Get<MeshRenderer>();
    // Deformed vertices can lie outside the bounds of the source mesh.
    if (deformedMesh && renderer && renderer->SharedMesh())
        renderer->OwnMesh()->SetBounds(deformedMesh->GetBounds());
}

void MeshProjector::Reset() {
    const std::vector<Collider*> own = GetObject().GetAll<Collider>();
    // The object's own colliders replace the list, so that it is not projected onto itself.
    ignoredColliders.assign(own.begin(), own.end());
}

void MeshProjector::IgnoreChildrenColliders() {
    for (Collider* collider : GetObject().GetAllInChildren<Collider>(true)) {
        // Skipping known colliders lets this be called repeatedly without duplicates.
        if (!std::ranges::count(ignoredColliders, Handle<Collider>(collider)))
            ignoredColliders.push_back(collider);
    }
}

void MeshProjector::OnEnable() {
    if (deformedMesh) SetDeformedMesh(deformedMesh);  // disabling has taken it from the renderer
    UpdateBounds();
}

void MeshProjector::OnDisable() {
    auto* const renderer = GetObject().Get<MeshRenderer>();
    if (!renderer) return;
    // Undoes UpdateBounds. The deformed mesh itself is kept, as OnEnable needs it.
    if (renderer->SharedMesh()) renderer->SharedMesh()->RecalculateBounds();
    renderer->SetExtraVertices(nullptr);
}

std::vector<MeshProjector*> MeshProjectorLODGroup::MeshProjectors() const {
    std::vector<MeshProjector*> projectors;
    const auto* const group = GetObject().Get<LodGroup>();
    if (!group) return projectors;
    for (const LodGroup::Level& level : group->Levels()) {
        for (const Handle<Renderer>& renderer : level.renderers) {
            auto* const projector = renderer ? renderer->GetObject().Get<MeshProjector>() : nullptr;
            // A renderer can be listed in several levels, but its projector is returned once.
            if (projector && !std::ranges::count(projectors, projector)) projectors.push_back(projector);
        }
    }
    return projectors;
}

void MeshProjectorLODGroup::UpdateLODs() {
    for (MeshProjector* projector : MeshProjectors())
        projector->UpdateBounds();
    // This comes last because the group's bounds depend on those of its renderers.
    if (auto* group = GetObject().Get<LodGroup>()) group->RecalculateBounds();
}
