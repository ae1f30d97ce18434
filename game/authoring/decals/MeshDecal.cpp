/*
 * Builds a decal's mesh from the scene geometry around its box. A check late in the frame marks
 * the decal for an update when its transform has changed. UpdateDecal then collects the renderers
 * it touches, merges their suitable sub-meshes in the decal's space, and either crops that mesh or
 * lays one tilted quad on it. The transform versions of the decal and its receivers are stored
 * with a build, so that later movement shows. UpdateDecal works only inside an AuthoringScope,
 * while BuildDecalMesh can be called at any time.
 */
#include "game/authoring/decals/MeshDecal.h"

#include <algorithm>

#include "engine/graphics/LodGroup.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Queries.h"
#include "engine/scene/World.h"
#include "game/authoring/AuthoringScope.h"

using namespace engine;

ENGINE_MEMBERS(Vequor::DecalSystem::MeshDecal, Vequor::DecalSystem::DecalBase) {
    members.Field("decalType", &MeshDecal::decalType);
    members.Field("layerMask", &MeshDecal::layerMask);
    members.Field("lodsMode", &MeshDecal::lodsMode);
    members.Field("castOnlyOnStaticObjects", &MeshDecal::castOnlyOnStaticObjects);
    members.Field("ignoreByQueueThreshold", &MeshDecal::ignoreByQueueThreshold);
    members.Field("queueThreshold", &MeshDecal::queueThreshold);
    members.Field("angleThreshold", &MeshDecal::angleThreshold);
    members.Field("pushDistance", &MeshDecal::pushDistance);
    members.Field("smoothNormals", &MeshDecal::smoothNormals);
    members.Field("falloffSettings", &MeshDecal::falloffSettings);
}

namespace Vequor::DecalSystem {
namespace {

/// A quad from -1 to 1 in x and z that shows `rect`, moved by `transform`.
std::shared_ptr<Mesh> BuildMeshFromSprite(std::string_view name, Rect rect, const Matrix4& transform,
                                          Color color) {
    std::vector<Vector3> positions, uvs;
    // Going round from (-1, -1) over (-1, 1) makes both triangles face +y before the transform.
    // With a rect of {0.5, 0, 0.5, 1}, u runs from 0.5 to 1. The third coordinate is the falloff,
    // 1 here because a flat decal doesn't fade.
    for (const Vector2 unit : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
        positions.push_back(transform.Point({unit.x * 2 - 1, 0, unit.y * 2 - 1}));
        uvs.push_back({rect.x + rect.width * unit.x, rect.y + rect.height * unit.y, 1});
    }
    const auto mesh = std::make_shared<Mesh>();
    mesh->SetPath(name);
    mesh->SetVertices(positions);
    mesh->SetUv(0, uvs);
    mesh->SetColors(std::vector(positions.size(), ToColor32(color)));
    mesh->SetIndices(std::vector<std::uint32_t>{0, 1, 2, 2, 3, 0});
    mesh->RecalculateNormals();
    mesh->RecalculateTangents();
    mesh->RecalculateBounds();
    return mesh;
}

}  // namespace

void MeshDecal::OnLateFrame() {
    if (GetObject().TransformVersion() != builtAtTransform) NeedUpdate = true;
    UpdateDecal();
}

void MeshDecal::UpdateDecal() {
    if (!AuthoringScope::IsActive() || !NeedUpdate) return;
    DecalBase::UpdateDecal();
    decalMesh = BuildDecalMesh();
    Renderer().SetSharedMesh(decalMesh);
    if (auto* group = GetObject().Get<LodGroup>()) group->RecalculateBounds();
    builtAtTransform = GetObject().TransformVersion();
    // Cleared even when the mesh is null, so a decal over nothing isn't rebuilt in each frame.
    NeedUpdate = false;
}

std::shared_ptr<Mesh> MeshDecal::BuildDecalMesh() {
    const std::vector<MeshRenderer*> affected = AffectedMeshFilters();
    receivers.clear();
    // Recorded before the materials are looked at, so a renderer whose sub-meshes are all skipped
    // still counts as a receiver.
    for (const MeshRenderer* renderer : affected)
        receivers.emplace_back(renderer->GetObject(), renderer->GetObject().TransformVersion());
    const std::shared_ptr<Mesh> combined = GetCombinedMesh(affected);
    if (!combined) return nullptr;
    return decalType == DecalType::Flat ? BuildFlatMesh(*combined) : BuildCroppedMesh(*combined);
}

std::vector<const Renderer*> MeshDecal::GetExcludedMeshFiltersByLods() const {
    std::vector<const engine::Renderer*> excluded;
    if (lodsMode == LodsMode::UseAll) return excluded;
    for (const LodGroup* group : World::Current().FindAll<LodGroup>()) {
        for (const LodGroup::Level& level : group->Levels()) {
            // UseFirst spares level 0 and UseLast the last one. IgnoreAll meets neither test, so
            // each level of a group is excluded.
            if (lodsMode == LodsMode::UseFirst && &level == &group->Levels().front()) continue;
            if (lodsMode == LodsMode::UseLast && &level == &group->Levels().back()) continue;
            for (const Handle<engine::Renderer>& renderer : level.renderers)
                excluded.push_back(renderer.Get());
        }
    }
    return excluded;
}

std::vector<MeshRenderer*> MeshDecal::AffectedMeshFilters() const {
    // The axis-aligned box around a turned decal is larger than the decal, about 1.41 times as
    // wide at 45 degrees. Some renderers pass here that the decal misses; the later crop or ray
    // sorts them out.
    const engine::Bounds decalAABB = Transformed(Bounds, GetObject().LocalToWorld());
    const std::vector<const engine::Renderer*> excluded = GetExcludedMeshFiltersByLods();
    std::vector<MeshRenderer*> affected = World::Current().FindAll<MeshRenderer>();
    std::erase_if(affected, [&](const MeshRenderer* renderer) {
        const SceneObject& object = renderer->GetObject();
        // Objects that carry a decal are left out, so decals don't land on each other or on their
        // own last mesh.
        return !renderer->SharedMesh() || !renderer->IsEnabled() || !layerMask.Has(object.Layer()) ||
               (castOnlyOnStaticObjects && !object.IsStatic()) ||
               !decalAABB.Intersects(renderer->WorldBounds()) || object.Get<DecalBase>() ||
               std::ranges::count(excluded, renderer);
    });
    return affected;
}

bool MeshDecal::AffectedMeshFiltersHasBeenTransformed() const {
    return std::ranges::any_of(receivers, [](const auto& receiver) {
        return receiver.first && receiver.first->TransformVersion() != receiver.second;
    });
}

std::shared_ptr<Mesh> MeshDecal::GetCombinedMesh(std::span<MeshRenderer* const> affected) const {
    std::vector<Mesh::Piece> pieces;
    for (const MeshRenderer* renderer : affected) {
        const auto materials = renderer->SharedMaterials();
        const Matrix4 toDecal = GetObject().WorldToLocal() * renderer->GetObject().LocalToWorld();
        for (int subMesh = 0; subMesh < renderer->SharedMesh()->SubMeshCount(); ++subMesh) {
            // Without any materials a renderer draws opaque vertex colours.
            if (!materials.empty()) {
                // Sub-meshes beyond the last material share it: with two materials, three
                // sub-meshes use 0, 1 and 1.
                const Material* material =
                    materials[std::min<std::size_t>(subMesh, materials.size() - 1)].get();
                // The threshold itself is excluded: at 2450, a material in queue 2449 receives the
                // decal and one in 2450 doesn't. A null material is skipped whatever the flag
                // says.
                if (!material || (ignoreByQueueThreshold && material->Queue() >= queueThreshold)) continue;
            }
            pieces.push_back({renderer->SharedMesh().get(), subMesh, toDecal});
        }
    }
    if (pieces.empty()) return nullptr;
    const auto combined = std::make_shared<Mesh>();
    combined->Combine(pieces);
    combined->SetPath("affectedMesh");
    return combined;
}

std::shared_ptr<Mesh> MeshDecal::BuildCroppedMesh(const Mesh& combinedMesh) {
    MeshDecalBuilder builder(combinedMesh);
    builder.AngleThreshold = angleThreshold;
    builder.Bounds = Bounds;
    builder.Color = color;
    builder.Rect = RectUV();
    builder.PushDistance = pushDistance;
    builder.IsSmoothNormals = smoothNormals;
    builder.FalloffSettings = falloffSettings;
    const std::shared_ptr<Mesh> mesh = builder.CreateMesh(MeshName(), true);
    // Read after CreateMesh, which fills the edges.
    openEdges = builder.OpenEdges();
    return mesh;
}

std::shared_ptr<Mesh> MeshDecal::BuildFlatMesh(const Mesh& combinedMesh) const {
    SceneObject& decal = GetObject();
    // The combined mesh is in the decal's space, so its collider hangs under the decal. The object
    // is destroyed before either return, as it serves this one ray.
    SceneObject& temporary = SceneObject::Create("Receiver", &decal);
    auto& collider = temporary.Add<MeshCollider>();
    collider.SetMesh(
        std::make_shared<CollisionMesh>(MeshName(), combinedMesh.Vertices(), combinedMesh.Triangles()));
    const Vector3 top = decal.PointToWorld(Vector3::Up()), down = decal.PointToWorld(-Vector3::Up()) - top;
    RayHit hit;
    // The ray runs from y = 1 to y = -1 in the decal's space, so its world length follows the
    // decal's scale.
    const bool isHit = collider.CastRay({top, Normalized(down)}, Length(down), hit);
    temporary.DestroyNow();
    // A slope exactly at the threshold is refused here, while the cropped mesh keeps it.
    if (!isHit || Angle(hit.normal, -down) >= angleThreshold) return nullptr;

    const Vector3 normal = decal.DirectionToLocal(hit.normal);
    // On level ground, a hit at y = 0.5 with a push of 0.001 puts the quad at y = 0.501.
    const Matrix4 transform = Matrix4::Compose(decal.PointToLocal(hit.point) + normal * pushDistance,
                                               Quaternion::FromTo(Vector3::Up(), normal), Vector3::One());
    return BuildMeshFromSprite(MeshName(), RectUV(), transform, color);
}

}  // namespace Vequor::DecalSystem
