// Internal: draws what cameras see.
#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/BatchDrawer.h"
#include "engine/graphics/PostProcessor.h"
#include "engine/graphics/ShadowMap.h"

namespace engine {

/// Culls and sorts. Its lists keep their memory from frame to frame.
class SceneDrawer {
public:
    static SceneDrawer& Get();

    /// All cameras of the frame, into their targets or into `screen`.
    void DrawFrame(RenderTarget& screen);
    /// Renders one camera outside the frame.
    void DrawNow(Camera& camera);
    /// Call before the GL context is destroyed.
    void Free();

    /// For passes, while a camera is drawn.
    void DrawMesh(const Mesh& mesh, const Matrix4& transform, const Material& material, int subMesh);
    void DrawRenderers(std::uint32_t layerMask, const Material& material);

    static constexpr int kDefaultQuality = 3;
    int qualityLevel = kDefaultQuality;
    bool isWindowCovered = false;  // in this frame, see Graphics::SkipCoveredCameras
    std::vector<RenderPass*> passes;
    BatchDrawer batches;

private:
    SceneDrawer();
    void BeginFrame();
    void EndFrame();
    /// Stacked cameras share one HDR buffer: the first clears its colour, the last tone-maps it.
    void DrawCamera(Camera& camera, RenderTarget& target, bool isFirst, bool isLast);
    /// Opaque items, SSAO, the sky and transparent items, with the custom passes between them.
    void DrawQueues(Camera& camera, const Quality& quality, HdrBuffers& hdr, bool isFirst);
    void Collect(Camera& camera, const Frustum& frustum);
    void Add(const DrawItem& item, float distance);
    void RunPasses(Camera& camera, PassPoint point);

    std::vector<DrawItem> items;
    std::vector<DrawOrder> opaque, transparent;
    HdrBufferPool buffers;
    ShadowMap shadows;
    PostProcessor effects{batches};
    Mesh skyMesh;
    Material sky{"Sky"}, plain{"Lit"};
    std::int64_t frameNumber = 0;
};

}  // namespace engine
