// Inside this folder only: turns a camera's light into a picture.
#pragma once

#include "engine/graphics/BatchDrawer.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/LightBuffers.h"
#include "engine/graphics/Quality.h"

namespace engine {

class PictureEffects {
public:
    explicit PictureEffects(BatchDrawer& drawer) : drawer(drawer) {}

    /// Darkens what has been drawn so far where things are close to each other.
    void DrawContactShadows(const Camera& camera, LightBuffers& light, GLuint depth);
    /// Glow, exposure and grading, into the camera's part of the target.
    void Develop(const Camera& camera, const Quality& quality, LightBuffers& light, RenderTarget& target);

private:
    BatchDrawer& drawer;
    Material contact{"ContactShadows"}, contactApply{"ContactShadowsApply"};
    Material bloomStart{"BloomStart"}, blur{"Blur"}, blurAdd{"BlurAdd"}, develop{"Develop"}, smooth{"Smooth"};
};

}  // namespace engine
