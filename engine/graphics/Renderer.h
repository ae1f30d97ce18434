// Renderers make scene objects visible.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class Camera;
class LightProbeAnchor;

/// The base of all renderers: materials, sorting, bounds and visibility.
class Renderer : public Component {
    ENGINE_CLASS(Renderer)
public:
    Renderer();
    ~Renderer() override;

    // --- Materials, one for each sub-mesh. Surplus ones draw the last sub-mesh once more.
    const std::shared_ptr<Material>& SharedMaterial() const;
    std::span<const std::shared_ptr<Material>> SharedMaterials() const { return materials; }
    void SetSharedMaterial(std::shared_ptr<Material> material);
    void SetSharedMaterials(std::vector<std::shared_ptr<Material>> list);
    /// Copies that only this renderer shows, made at the first call.
    const std::shared_ptr<Material>& OwnMaterial();
    std::span<const std::shared_ptr<Material>> OwnMaterials();
    /// Property values that override its materials' for this renderer only, until Clear().
    Properties& Overrides() { return overrides; }
    const Properties& Overrides() const { return overrides; }

    // --- Visibility
    /// Whether any camera saw it in the last frame that was drawn.
    bool IsVisible() const { return visible; }
    /// Its world-space bounding box.
    const Bounds& WorldBounds() const;
    /// In its own space.
    virtual Bounds LocalBounds() const { return {}; }

    bool CastsShadows() const { return castsShadows; }
    void SetCastsShadows(bool on) { castsShadows = on; }
    bool ReceivesShadows() const { return receivesShadows; }
    void SetReceivesShadows(bool on) { receivesShadows = on; }

    /// Among transparent things: by layer (see SortingLayerByName), then by order, then from far to near.
    int SortingLayer() const { return sortingLayer; }
    void SetSortingLayer(int layer) { sortingLayer = layer; }
    int SortingOrder() const { return sortingOrder; }
    void SetSortingOrder(int order) { sortingOrder = order; }

    // --- Baked lighting
    /// The index into BakedLighting::lightmaps (-1 for none) and its UV transform.
    int Lightmap() const { return lightmap; }
    Vector4 LightmapScaleOffset() const { return lightmapScaleOffset; }
    void SetLightmap(int index, Vector4 scaleOffset);
    /// Whether it takes the light probes when it has no lightmap and stands below a LightProbeAnchor.
    bool UsesLightProbes() const { return usesLightProbes; }
    void SetUsesLightProbes(bool on) { usesLightProbes = on; }
    /// The one that was above it when it was enabled; null without one, or when it uses no probes.
    LightProbeAnchor* ProbeAnchor() const;

    // --- What is drawn
    /// The mesh that is drawn; null for none.
    virtual const Mesh* RenderedMesh() const { return nullptr; }
    /// The model matrix: the object's transform, unless the vertices are in world space.
    virtual const Matrix4* WorldTransform() const { return &GetObject().LocalToWorld(); }
    /// Whether it needs its own draw call, so that it cannot be batched.
    virtual bool NeedsOwnDrawCall() const { return false; }
    /// Instancing: draws the mesh once per entry, relative to WorldTransform.
    struct Instance {
        Matrix4 transform;
        Vector4 tint = {1, 1, 1, 0};  // for shaders with "tint on": a colour, and glow
    };
    virtual std::span<const Instance> Instances() const { return {}; }
    /// Whether its LodGroup currently shows another level.
    bool IsHiddenByLod() const { return hiddenByLod; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    /// Called once for each frame in which the renderer may be seen, before anything is drawn.
    virtual void Prepare() {}
    /// To be called when the local bounds have changed.
    void BoundsChanged() { boundsVersion = 0; }

private:
    friend class LodGroup;
    friend class SceneDrawer;

    std::vector<std::shared_ptr<Material>> materials;
    bool ownsMaterials = false;
    Properties overrides;
    mutable Bounds worldBounds;
    mutable std::uint32_t boundsVersion = 0;
    int sortingLayer = 0, sortingOrder = 0;
    int lightmap = -1;
    Vector4 lightmapScaleOffset = {1, 1, 0, 0};
    Handle<LightProbeAnchor> probeAnchor;
    bool castsShadows = true, receivesShadows = true, usesLightProbes = true;
    bool visible = false, seen = false, hiddenByLod = false;
};

/// Sorting layers by name; "Default" is 0, new ones follow on top.
int SortingLayerByName(std::string_view name);

/// Shows a mesh.
class MeshRenderer : public Renderer {
    ENGINE_CLASS(MeshRenderer)
public:
    /// Shared with all who show it. Null when there is none.
    const std::shared_ptr<Mesh>& SharedMesh() const { return mesh; }
    void SetSharedMesh(std::shared_ptr<Mesh> value);
    /// A copy that only this renderer shows, made at the first call.
    const std::shared_ptr<Mesh>& OwnMesh();
    /// A mesh whose vertex attributes override those of the main mesh; null for none.
    const std::shared_ptr<Mesh>& ExtraVertices() const { return extraVertices; }
    void SetExtraVertices(std::shared_ptr<Mesh> value) { extraVertices = std::move(value); }

    Bounds LocalBounds() const override;

protected:
    const Mesh* RenderedMesh() const override { return mesh.get(); }
    bool NeedsOwnDrawCall() const override { return extraVertices != nullptr; }

private:
    friend class SceneDrawer;
    std::shared_ptr<Mesh> mesh, extraVertices;
    bool ownsMesh = false;
};

/// Draws a mesh with linear blend skinning.
class SkinnedMeshRenderer : public MeshRenderer {
    ENGINE_CLASS(SkinnedMeshRenderer)
public:
    static constexpr int kMaxJoints = 64;
    std::vector<Handle<SceneObject>> joints;  // in the order of the mesh's inverse bind matrices

    Bounds LocalBounds() const override;

protected:
    bool NeedsOwnDrawCall() const override { return true; }
};

}  // namespace engine
