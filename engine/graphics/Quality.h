// Internal: what a quality level means on this GPU.
#pragma once

#include <algorithm>

#include "engine/graphics/Gl.h"

namespace engine {

struct Quality {
    int samples = 0;    // MSAA samples
    bool fxaa = false;  // post-process anti-aliasing instead of MSAA
    int shadowSize = 0, cascades = 0;
    bool softShadows = false, ssao = false, bloom = false;
    float shadowRange = 1;  // times the environment's shadow distance
    float lodBias = 1;      // times the distances at which LodGroups switch
    float resolution = 1;   // of the scene, times that of the screen; the interface is always sharp

    /// 0 is the lowest, 4 the highest.
    static Quality Of(int level) {
        constexpr int kSamples[] = {0, 2, 4, 4, 4}, kShadowSizes[] = {0, 1024, 1024, 1536, 2048},
                      kCascades[] = {0, 1, 2, 2, 3};
        Quality quality = {std::min(kSamples[level], Gl::maxSamples),
                           false,
                           kShadowSizes[level],
                           kCascades[level],
                           level >= 2,
                           level >= 3,
                           level >= 1};
        constexpr float kShadowRanges[] = {0, 0.5f, 0.75f, 1, 1.6f},
                        kLodBiases[] = {0.4f, 0.55f, 0.75f, 1, 1.4f};
        quality.shadowRange = kShadowRanges[level];
        quality.lodBias = kLodBiases[level];
        if (level == 0) quality.resolution = 0.75f;
        // MSAA is cheap on a GPU, but takes half the frame on a software rasterizer.
        if (Gl::isSoftware && level < 4) {
            quality.fxaa = quality.samples > 0;
            quality.samples = 0;
            quality.shadowSize = std::min(quality.shadowSize, 1024);
        }
        // The cascades share a texture, side by side.
        quality.shadowSize = std::min(quality.shadowSize, Gl::maxTextureSize / std::max(quality.cascades, 1));
        return quality;
    }
};

}  // namespace engine
