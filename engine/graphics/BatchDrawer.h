// Internal: gives the GPU what is to be drawn.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/graphics/FrameUniforms.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/ShaderCode.h"

namespace engine {

/// One mesh, where it stands and how it looks.
struct DrawItem {
    const Mesh* mesh;
    const Material* material;
    const Matrix4* transform;
    const Renderer* renderer;  // null for meshes that are drawn for one camera
    const Properties* overrides;
    int subMesh;
    const Renderer::Instance* instance = nullptr;  // of a renderer that shows many
};
/// Items in the order of their keys.
struct DrawOrder {
    std::uint64_t key;
    std::uint32_t item;
};

/// Neighbours in the order that share mesh and material become one draw.
class BatchDrawer {
public:
    /// Once a frame, before everything else.
    void Begin();
    /// Before the GPU goes.
    void Free();

    /// What all shaders know from now on.
    void UploadFrame(const FrameUniforms& frame);
    void Submit(std::span<const DrawItem> items, std::span<const DrawOrder> order, DrawKind kind,
                const Material* instead = nullptr);
    /// Over the whole of what is bound, with a "picture" shader.
    void DrawFullScreen(const Material& material, const Texture* from = nullptr, GLuint fromName = 0);
    /// Gives a program its values: of the renderer, else the material, else the whole game, else the shader.
    void Fill(const Shader::Program& program, const Material& material, const Properties* overrides,
              bool light);

    Graphics::Statistics statistics;
    Properties globals;
    KeywordSet keywords = 0;

private:
    struct Instance {
        Vector4 rows[3], tint;
    };
    void UploadInstances(std::span<const DrawItem> items, std::span<const DrawOrder> order);
    void DrawBatch(const DrawItem& item, std::size_t first, std::size_t count, DrawKind kind,
                   const Material& material);
    void BindJoints(const SkinnedMeshRenderer& renderer);

    std::vector<Instance> instances;
    GlName frameBuffer, instanceBuffer, jointBuffer, emptyArray;
    bool lamps = false;
};

}  // namespace engine
