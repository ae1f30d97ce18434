// Internal: post-processing, from a camera's HDR buffer to the final image.
#pragma once

#include "engine/graphics/BatchDrawer.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/HdrBuffers.h"
#include "engine/graphics/Quality.h"

namespace engine {

class PostProcessor {
public:
    explicit PostProcessor(BatchDrawer& drawer) : drawer(drawer) {}

    /// Applies screen-space ambient occlusion to what has been drawn so far.
    void DrawSsao(const Camera& camera, HdrBuffers& hdr, GLuint depth);
    /// Applies bloom, exposure, tone mapping and colour grading, into the camera's viewport.
    void ToneMap(const Camera& camera, const Quality& quality, HdrBuffers& hdr, RenderTarget& target);

private:
    /// Thresholds, downsamples and upsamples again; the result has a quarter of the width.
    std::shared_ptr<RenderTarget> DrawBloom(const HdrBuffers& hdr, GLuint source);

    BatchDrawer& drawer;
    Material ssao{"Ssao"}, ssaoApply{"SsaoApply"};
    Material bloomPrefilter{"BloomPrefilter"}, blur{"Blur"}, blurAdd{"BlurAdd"}, toneMap{"ToneMap"},
        fxaa{"Fxaa"};
};

}  // namespace engine
