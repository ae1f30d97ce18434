// Marks that impacts leave at run time, cut from the colliders around them.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/graphics/Renderer.h"
#include "engine/graphics/Sprite.h"
#include "game/render/decals/MeshDecalGeometry.h"

namespace VQ::FX {

/// The mesh of a mark while it is gathered. Vertices that nearly coincide are welded.
class Decal {
public:
    std::size_t GetVerticesCount() const { return vertices.size(); }
    bool IsEmpty() const { return indices.empty(); }
    void AddPolygon(const Vequor::DecalSystem::MeshDecalPolygon& polygon, engine::Vector3 normal);
    /// Maps the unit square in x and y to `rect`, lifts the vertices along their normals, and empties this.
    std::shared_ptr<engine::Mesh> ConvertToMesh(engine::Rect rect, float offset);

private:
    std::uint32_t AddVertex(engine::Vector3 vertex, engine::Vector3 normal);
    std::vector<engine::Vector3> vertices, normals;
    std::vector<std::uint32_t> indices;
};

/// Cuts geometry by the unit cube around an object, and projects a sprite along that object's forward axis.
class DecalBuilder {
public:
    /// Starts a new mark. Faces at `maxProjAngle` degrees or more to the projection receive nothing.
    void Prepare(const engine::SceneObject& projector, const engine::Sprite& sprite, float maxProjAngle);
    /// Only mesh and box colliders contribute.
    void BuildForCollider(const engine::Collider& affectedCollider);
    /// Null when nothing was gathered.
    std::shared_ptr<engine::Mesh> TryBuildMesh(float offset);

private:
    Decal decal;
    engine::Matrix4 localToWorld;
    engine::Rect spriteRect;
    float maxAngle = 90;
    std::vector<engine::Vector3> triangles;  // reused between colliders
};

/// Leaves one mark each time it is enabled, on the colliders that enter the trigger on its object. It processes one
/// collider per physics step.
class DecalSystem : public engine::Component {
    ENGINE_CLASS(DecalSystem)
public:
    /// Overrides how long marks stay, in seconds; by default that is GameData::meshDamageFadeOut.
    static void SetDisappearTime(float time) { disappearTime = time; }
    void OnTriggerEnter(engine::Collider& other) override;

protected:
    void OnCreate() override;
    void OnEnable() override;

private:
    engine::Routine Build();
    void ShowMark(std::shared_ptr<engine::Mesh> mesh) const;

    inline static std::optional<float> disappearTime;
    float maxAngle = 90;
    float offset = 0.009f;
    engine::Handle<engine::MeshRenderer> meshSampler;      // its object is copied for each mark
    std::vector<std::shared_ptr<engine::Sprite>> sprites;  // one is drawn for each mark

    DecalBuilder decalBuilder;
    engine::Handle<engine::Collider> volume;
    std::vector<engine::Handle<engine::Collider>> affectedColliders;
    bool buildStarted = false;
};

}  // namespace VQ::FX
