// Internal: turns a camera's light into a picture.
#pragma once

#include "engine/graphics/BatchDrawer.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/HdrBuffers.h"
#include "engine/graphics/Quality.h"

namespace engine {

class PostProcessor {
public:
    explicit PostProcessor(BatchDrawer& drawer) : drawer(drawer) {}

    /// Darkens what has been drawn so far where things are close to each other.
    void DrawSsao(const Camera& camera, HdrBuffers& light, GLuint depth);
    /// Glow, exposure and grading, into the camera's part of the target.
    void ToneMap(const Camera& camera, const Quality& quality, HdrBuffers& light, RenderTarget& target);

private:
    BatchDrawer& drawer;
    Material contact{"Ssao"}, contactApply{"SsaoApply"};
    Material bloomPrefilter{"BloomPrefilter"}, blur{"Blur"}, blurAdd{"BlurAdd"}, toneMap{"ToneMap"}, smooth{"Fxaa"};
};

}  // namespace engine
