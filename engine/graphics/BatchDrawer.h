// Internal: submits draw calls to the GPU.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/graphics/BakedLighting.h"
#include "engine/graphics/FrameUniforms.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/ShaderCode.h"

namespace engine {

/// One sub-mesh with its material and transform.
struct DrawItem {
    const Mesh* mesh;
    const Material* material;
    const Matrix4* transform;
    const Renderer* renderer;  // null for meshes added with Camera::Draw
    const Properties* overrides;
    int subMesh;
    const Renderer::Instance* instance = nullptr;  // set for instanced renderers
};
/// An item's index with its sort key.
struct DrawOrder {
    std::uint64_t key;
    std::uint32_t item;
};

/// Merges consecutive items that share mesh and material into one instanced draw call.
class BatchDrawer {
public:
    /// Once a frame, before everything else.
    void Begin();
    /// Call before the GL context is destroyed.
    void Free();

    /// Uploads the per-frame uniform block.
    void UploadFrame(const FrameUniforms& frame);
    void Submit(std::span<const DrawItem> items, std::span<const DrawOrder> order, DrawKind kind,
                const Material* overrideMaterial = nullptr);
    /// Covers the bound framebuffer using the material's "fullscreen" section.
    void DrawFullScreen(const Material& material, const Texture* from = nullptr, GLuint fromName = 0);
    /// Sets a program's uniforms. Precedence: renderer overrides, material, globals, shader defaults.
    void SetUniforms(const Shader::Program& program, const Material& material, const Properties* overrides,
                     bool linearColors);

    Graphics::Statistics statistics;
    Properties globals;
    KeywordSet keywords = 0;
    const BakedLighting* bakedLighting = nullptr;  // null at quality levels without it

private:
    /// A lightmap, or a light probe, or neither.
    struct BakedLight {
        const Texture* lightmap = nullptr;
        Vector4 lightmapScaleOffset;
        const LightProbe* probe = nullptr;
        friend bool operator==(const BakedLight&, const BakedLight&) = default;
    };
    struct Instance {
        Vector4 rows[3], tint;
    };
    BakedLight BakedLightOf(const DrawItem& item, DrawKind kind) const;
    void BindBakedLight(const Shader::Program& program, const BakedLight& light) const;
    KeywordSet KeywordsOf(const DrawItem& item, const Material& material, const BakedLight& light) const;
    /// Sets program, uniforms and render state. Returns the material, the "Missing" one when its shader does not
    /// compile, or null when nothing can be drawn.
    const Material* BindMaterial(const DrawItem& item, const Material& wanted, DrawKind kind, bool skinned);
    static void BindInstanceAttribute(GLuint location, std::size_t firstInstance, std::size_t offset);
    void UploadInstances(std::span<const DrawItem> items, std::span<const DrawOrder> order);
    void DrawBatch(const DrawItem& item, std::size_t first, std::size_t count, DrawKind kind,
                   const Material& material);
    void BindJoints(const SkinnedMeshRenderer& renderer);

    std::vector<Instance> instances;
    GlName frameUniformBuffer, instanceBuffer, jointBuffer, emptyArray;
    bool hasLocalLights = false;
};

}  // namespace engine
