// Internal: the sun's shadows.
#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/BatchDrawer.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Frustum.h"
#include "engine/graphics/Quality.h"

namespace engine {

/// Cascaded shadow mapping: the view is split by distance, and each cascade has a square of the atlas.
class ShadowMap {
public:
    /// Renders the cascades for this camera and stores their transforms in the frame uniforms.
    void Draw(const Camera& camera, const Quality& quality, FrameUniforms& frame, BatchDrawer& drawer);
    void Bind() const {
        if (texture) Gl::BindTexture(Gl::kShadowUnit, GL_TEXTURE_2D, texture.value);
    }
    void Free();

private:
    void Make(int size, int cascades);
    /// Collects the shadow casters of one cascade, skipping the tiniest.
    void Collect(const Camera& camera, const Frustum& frustum, float texel);

    GlName texture, framebuffer;
    int size = 0, cascades = 0;
    std::vector<DrawItem> items;
    std::vector<DrawOrder> casters;
    Material plain{"Lit"};  // for all that need no program of their own
};

}  // namespace engine
