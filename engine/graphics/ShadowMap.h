// Internal: the scene as the sun sees it.
#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/BatchDrawer.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Quality.h"

namespace engine {

/// The view is cut into parts by distance; each has a square of the map.
class ShadowMap {
public:
    /// Draws the map for this camera and tells the frame where to look in it.
    void Draw(const Camera& camera, const Quality& quality, FrameUniforms& frame, BatchDrawer& drawer);
    void Bind() const {
        if (texture) Gl::BindTexture(15, GL_TEXTURE_2D, texture.value);
    }
    void Free();

private:
    void Make(int size, int cascades);
    /// What throws a shadow into that part, larger than a dot.
    void Collect(const Camera& camera, const Frustum& frustum, float texel);

    GlName texture, framebuffer;
    int size = 0, cascades = 0;
    std::vector<DrawItem> items;
    std::vector<DrawOrder> casters;
    Material plain{"Lit"};  // for all that need no program of their own
};

}  // namespace engine
