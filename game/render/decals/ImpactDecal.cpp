/*
 * Cuts a mark out of the surfaces that a trigger volume touches and shows it as a mesh for a
 * limited time. The first solid collider to enter starts a routine, which gathers others for one
 * physics step, then closes the volume and handles one collider per step. The builder brings
 * nearby triangles into the projector's space, clips them to a unit cube and welds them into one
 * mesh. Prepare must come before BuildForCollider, and TryBuildMesh ends the build and empties the
 * decal.
 */
#include "game/render/decals/ImpactDecal.h"

#include <algorithm>

#include "engine/content/Template.h"
#include "engine/physics/Collider.h"
#include "engine/physics/TriangleQueries.h"
#include "game/model/GameData.h"
#include "game/util/CollectionExtensions.h"

using namespace engine;
using Vequor::DecalSystem::MeshDecalPolygon;

ENGINE_MEMBERS(VQ::FX::DecalSystem, engine::Component) {
    members.Field("maxAngle", &DecalSystem::maxAngle);
    members.Field("offset", &DecalSystem::offset);
    members.Required("meshSampler", &DecalSystem::meshSampler);
    members.Field("sprites", &DecalSystem::sprites);
}

namespace VQ::FX {
namespace {

// Half a unit to each side of the origin; ConvertToMesh relies on this range when it adds 0.5 to
// get 0..1.
constexpr Bounds kUnitCube = {{}, {0.5f, 0.5f, 0.5f}};

}  // namespace

void Decal::AddPolygon(const MeshDecalPolygon& polygon, Vector3 normal) {
    // Clipping can leave nothing, or too little for a triangle.
    if (polygon.vertices.size() < 3) return;
    const std::uint32_t first = AddVertex(polygon.vertices[0].position, normal);
    // A fan around the first vertex: corners 0, 1, 2, 3 become the triangles 0 1 2 and 0 2 3. This
    // needs a convex polygon, which a triangle clipped to a box is.
    for (std::size_t i = 2; i < polygon.vertices.size(); ++i) {
        indices.insert(indices.end(), {first, AddVertex(polygon.vertices[i - 1].position, normal),
                                       AddVertex(polygon.vertices[i].position, normal)});
    }
}

std::uint32_t Decal::AddVertex(Vector3 vertex, Vector3 normal) {
    // The square of a distance of about 0.032, measured in the unit cube, so the welding radius
    // grows with the projector's scale.
    constexpr float kWeldSqrDistance = 0.001f;
    const auto near = std::ranges::find_if(
        vertices, [&](Vector3 known) { return Dot(known - vertex, known - vertex) < kWeldSqrDistance; });
    const auto index = static_cast<std::uint32_t>(near - vertices.begin());
    if (near == vertices.end()) {
        vertices.push_back(vertex);
        normals.push_back(normal);
    } else {
        // Blending the normals of the faces that meet here smooths the shading and gives the
        // vertex a single direction in which ConvertToMesh can lift it.
        normals[index] = Normalized(normals[index] + normal);
    }
    return index;
}

// This uses up the decal: the vertices are moved in place and everything is reset at the end.
std::shared_ptr<Mesh> Decal::ConvertToMesh(Rect rect, float offset) {
    std::vector<Vector2> texCoords;
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        // The coordinates come from the position before it is lifted, or the offset would slide
        // the image on slanted faces. For a rect from 0.25 to 0.75, x = 0 lies at 0.5.
        texCoords.push_back({Lerp(rect.x, rect.Max().x, vertices[i].x + 0.5f),
                             Lerp(rect.y, rect.Max().y, vertices[i].y + 0.5f)});
        vertices[i] += normals[i] * offset;
    }
    const auto mesh = std::make_shared<Mesh>();
    mesh->SetVertices(vertices);
    mesh->SetNormals(normals);
    mesh->SetUv(0, texCoords);
    mesh->SetIndices(indices);
    mesh->RecalculateBounds();
    *this = {};
    return mesh;
}

void DecalBuilder::Prepare(const SceneObject& projector, const Sprite& sprite, float maxProjAngle) {
    decal = {};
    // Taken once, so that the triangles of all colliders end up in the same space although they
    // are handled in different steps.
    localToWorld = projector.LocalToWorld();
    spriteRect = sprite.RelativeRect();
    maxAngle = maxProjAngle;
}

void DecalBuilder::BuildForCollider(const Collider& affectedCollider) {
    // Colliders of other shapes receive no mark.
    if (!dynamic_cast<const MeshCollider*>(&affectedCollider) &&
        !dynamic_cast<const BoxCollider*>(&affectedCollider))
        return;
    triangles.clear();
    // The search uses bounds in world space, which for a rotated projector are larger than its
    // cube; the clipping below removes the excess.
    AddTrianglesNear(affectedCollider, Transformed(kUnitCube, localToWorld), triangles);
    const Matrix4 toLocal = Inverse(localToWorld);
    for (std::size_t i = 0; i < triangles.size(); i += 3) {
        const Vector3 a = toLocal.Point(triangles[i]), b = toLocal.Point(triangles[i + 1]),
                      c = toLocal.Point(triangles[i + 2]);
        const Vector3 normal = Normalized(Cross(b - a, c - b));
        // A face looking straight back at the projector has an angle of 0. Faces at or beyond the
        // limit are dropped, since the image would be stretched along them.
        if (Angle(-Vector3::Forward(), normal) >= maxAngle) continue;
        MeshDecalPolygon polygon = {{{a}, {b}, {c}}};
        polygon.ClipToBox(kUnitCube);
        decal.AddPolygon(polygon, normal);
    }
}

std::shared_ptr<Mesh> DecalBuilder::TryBuildMesh(float offset) {
    // Null means that no surface lay inside the cube, and Build then shows no mark.
    return decal.IsEmpty() ? nullptr : decal.ConvertToMesh(spriteRect, offset);
}

void DecalSystem::OnCreate() {
    volume = GetObject().Get<Collider>();
    // The sampler only serves as a pattern: it stays hidden, and ShowMark activates its copies.
    meshSampler->GetObject().SetActive(false);
}

void DecalSystem::OnEnable() {
    affectedColliders.clear();
    buildStarted = false;
    volume->SetEnabled(!sprites.empty());
}

void DecalSystem::OnTriggerEnter(Collider& other) {
    if (other.IsTrigger() || sprites.empty()) return;
    affectedColliders.push_back(other);
    // The flag lets only the first collider start the routine; the others just join the list.
    if (!std::exchange(buildStarted, true)) StartRoutine(Build());
}

Routine DecalSystem::Build() {
    co_await NextPhysicsStep();  // more colliders may enter
    volume->SetEnabled(false);
    // OnTriggerEnter starts this only when there are sprites to choose from. One choice holds for
    // the whole mark, whatever number of colliders it covers.
    decalBuilder.Prepare(GetObject(), *CollectionExtensions::GetRandomItem(sprites), maxAngle);
    for (std::size_t i = 0; i < affectedColliders.size(); ++i) {
        // The collider may have been destroyed during the steps in between.
        if (affectedColliders[i]) decalBuilder.BuildForCollider(*affectedColliders[i]);
        co_await NextPhysicsStep();
    }
    if (std::shared_ptr<Mesh> mesh = decalBuilder.TryBuildMesh(offset)) ShowMark(std::move(mesh));
}

void DecalSystem::ShowMark(std::shared_ptr<Mesh> mesh) const {
    SceneObject& mark = CopyOf(meshSampler->GetObject()).Place();
    mark.Get<MeshRenderer>()->SetSharedMesh(std::move(mesh));
    mark.SetPose(GetObject().Position(), GetObject().Rotation());
    // The mesh is in the projector's local space, so the mark needs the same pose and scale to lie
    // on the surfaces it was cut from.
    mark.SetLocalScale(GetObject().WorldScale());
    mark.SetActive(true);
    mark.DestroyAfter(disappearTime.value_or(static_cast<float>(GameData::meshDamageFadeOut)));
}

}  // namespace VQ::FX
