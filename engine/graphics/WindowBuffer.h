// Internal: the window's own buffer, which shows the finished picture.
#pragma once

#include "engine/graphics/Gl.h"

namespace engine {

/// Some drivers give a window an sRGB buffer unasked. Colours then have to be decoded first, or they would look washed out.
class WindowBuffer {
public:
    /// 0 is the window of the current context; tests take a framebuffer of their own.
    explicit WindowBuffer(GLuint framebuffer = 0);
    /// Copies the picture, which has the window's size.
    void Take(const RenderTarget& picture) const;

private:
    const GLuint framebuffer;
    bool encodesSrgb = false;
};

}  // namespace engine
