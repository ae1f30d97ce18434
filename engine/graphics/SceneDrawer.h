// Inside this folder only: draws what cameras see.
#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Graphics.h"
#include "engine/graphics/RenderList.h"
#include "engine/graphics/ShaderCode.h"

namespace engine {

/// What one camera draws into before it becomes a picture: light, with a depth buffer.
struct LightBuffers {
    int width = 0, height = 0, samples = 0;
    bool opacity = false;
    CardName light, lightTexture, resolved;  // framebuffers and the texture to read
    CardName depthTexture;
    CardName buffers[2];  // with several samples
    std::int64_t lastUsed = 0;

    ~LightBuffers() { Free(); }
    void Make(int width, int height, int samples, bool opacity);
    void Free();
};

/// Culls, sorts and submits. Its lists keep their memory from frame to frame.
class SceneDrawer {
public:
    static SceneDrawer& Get();
    ~SceneDrawer();

    /// All cameras of the frame, into their targets or into `screen`.
    void DrawFrame(RenderTarget& screen);
    /// One camera besides the frame.
    void DrawNow(Camera& camera);
    /// Before the graphics card goes.
    void Free();

    void DrawMesh(Camera& camera, const Mesh& mesh, const Matrix4& place, const Material& material,
                  int subMesh);
    void DrawRenderers(Camera& camera, std::uint32_t layerMask, const Material& material);
    /// Over the whole of what is bound, with a "picture" shader.
    void DrawPicture(const Material& material, const Texture* from = nullptr, GLuint fromName = 0);
    /// Gives a program its values: of the renderer, else the material, else the whole game, else the shader.
    void Fill(const Shader::Program& program, const Material& material, const Properties* overrides,
              bool light);

    int qualityLevel = 3;
    Graphics::Statistics statistics;
    Properties globals;
    KeywordSet keywords = 0;
    std::vector<RenderPass*> passes;

private:
    struct Item {
        const Mesh* mesh;
        const Material* material;
        const Matrix4* place;
        const Renderer* renderer;  // null for meshes drawn for one camera
        const Properties* overrides;
        int subMesh;
        const Renderer::Instance* instance = nullptr;  // of a renderer that shows many
    };
    struct Entry {
        std::uint64_t key;
        std::uint32_t item;
    };
    struct Frustum {
        Vector4 planes[6];
        bool Holds(const Bounds& box) const;
    };
    struct Instance {
        Vector4 rows[3], tint;
    };

    void BeginFrame();
    void EndFrame();
    void DrawCamera(Camera& camera, RenderTarget& target, bool begins, bool ends);
    void Collect(Camera& camera, const Frustum& frustum);
    void Add(const Item& item, float distance);
    void DrawShadows(const Camera& camera);
    void FillFrame(const Camera& camera, const Vector2& size);
    void SendFrame(const FrameBlock& frame);
    void Submit(std::vector<Entry>& entries, DrawKind kind, const Material* instead = nullptr);
    void SendInstances(const std::vector<Entry>& entries);
    void DrawBatch(const Item& item, std::size_t first, std::size_t count, DrawKind kind,
                   const Material& material);
    void BindJoints(const SkinnedMeshRenderer& renderer);
    void RunPasses(Camera& camera, PassPoint point);
    void DrawContactShadows(const Camera& camera, LightBuffers& buffers);
    void Develop(const Camera& camera, LightBuffers& buffers, RenderTarget& target);
    void Resolve(LightBuffers& buffers, bool color, bool depth);
    /// Whether edges are smoothed in the finished picture instead of by several samples.
    bool SmoothsAfterwards() const;
    LightBuffers& BuffersFor(const Camera& camera, int width, int height);
    static Frustum FrustumOf(const Matrix4& viewProjection);

    FrameBlock frame;
    std::vector<Item> items;
    std::vector<Entry> solid, clear, casters;
    std::vector<Instance> instances;
    std::vector<std::unique_ptr<LightBuffers>> buffers;
    CardName frameBuffer, instanceBuffer, jointBuffer, shadowMap, shadowFramebuffer, emptyArray;
    int shadowSize = 0;
    std::int64_t frameNumber = 0;
    Mesh skyMesh;
    std::shared_ptr<Material> sky, contact, contactApply, bloomStart, blur, blurAdd, develop, smooth, plain;
};

}  // namespace engine
