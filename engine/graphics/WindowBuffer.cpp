/*
 * Copies the finished picture into the window's buffer without changing its colours. The
 * constructor finds out once whether the buffer encodes to sRGB; Take then either draws through a
 * decoding material or copies the pixels directly.
 */
#include "engine/graphics/WindowBuffer.h"

#include <array>

#include "engine/graphics/Material.h"
#include "engine/graphics/SceneDrawer.h"

namespace engine {

// Not every driver tells whether the buffer encodes, so a pixel is tried.
WindowBuffer::WindowBuffer(GLuint framebuffer) : framebuffer(framebuffer) {
    // The lambda writes to a local and a member by reference, so the constructor has to wait for
    // it.
    RunAndWait([&] {
        std::array<GLubyte, 4> pixel = {};
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glClearColor(0.5f, 0.5f, 0.5f, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        glReadPixels(0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel.data());
        encodesSrgb = pixel[1] > 160;  // 188, not 128
        // Leaves black behind instead of the grey used for the test.
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
    });
    Gl::InvalidateCache();
}

void WindowBuffer::Take(const RenderTarget& picture) const {
    const int width = picture.Width(), height = picture.Height();
    if (encodesSrgb) {
        static const auto& decode = Material::BuiltIn("Decode");
        Gl::BindFramebuffer(framebuffer, width, height);
        SceneDrawer::Get().batches.DrawFullScreen(*decode, &picture);
        return;
    }
    // These calls bypass Gl's record of the bound framebuffers, hence the InvalidateCache at the
    // end.
    Enqueue(glBindFramebuffer, GL_READ_FRAMEBUFFER, picture.Gpu().Framebuffer(picture));
    Enqueue(glBindFramebuffer, GL_DRAW_FRAMEBUFFER, framebuffer);
    Enqueue(glBlitFramebuffer, 0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    Gl::InvalidateCache();
}

}  // namespace engine
