/*
 * Owns the off-screen colour and depth targets of one size and queues the OpenGL calls that
 * create, resolve and copy them. Drawing goes to multisampled renderbuffers when samples are asked
 * for, and straight to the textures otherwise. The pool hands out a set that fits the request and
 * creates one when none does. Raw binds go around the state kept by Gl, so its cache is
 * invalidated after them.
 */
#include "engine/graphics/HdrBuffers.h"

#include <algorithm>

namespace engine {
namespace {

void MakeFramebuffer(GlName& name) {
    Enqueue(glBindFramebuffer, GL_FRAMEBUFFER, name.Generate(glGenFramebuffers));
}

}  // namespace

// Leaves the new texture bound to unit 0. Callers finish with Gl::InvalidateCache, directly or
// through CopyTo.
GLuint HdrBuffers::MakeTexture(GlName& name, GLenum format, GLint filter) const {
    const GLuint made = name.Generate(glGenTextures);
    Enqueue(glActiveTexture, GL_TEXTURE0);
    Enqueue(glBindTexture, GL_TEXTURE_2D, made);
    Enqueue(glTexStorage2D, GL_TEXTURE_2D, 1, format, width, height);
    for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        Enqueue(glTexParameteri, GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    for (const GLenum size : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        Enqueue(glTexParameteri, GL_TEXTURE_2D, size, filter);
    return made;
}

HdrBuffers::HdrBuffers(int width, int height, int samples, bool hasAlpha)
    : width(width), height(height), samples(samples), hasAlpha(hasAlpha) {
    // Without float targets, colours are limited to 0..1 and alpha to two bits. R11F_G11F_B10F
    // takes half the memory of RGBA16F but has no alpha and no negative values.
    const GLenum format = !Gl::floatTargets ? GL_RGB10_A2 : hasAlpha ? GL_RGBA16F : GL_R11F_G11F_B10F;
    const GLuint color = MakeTexture(colorTexture, format, GL_LINEAR);
    const GLuint depth = MakeTexture(depthTexture, GL_DEPTH24_STENCIL8, GL_NEAREST);
    MakeFramebuffer(resolved);
    Enqueue(glFramebufferTexture2D, GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
    Enqueue(glFramebufferTexture2D, GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, depth, 0);
    if (samples > 0) {
        // This replaces the framebuffer binding, so the attachments of the resolved framebuffer
        // must be queued before it.
        MakeFramebuffer(multisampled);
        const GLenum formats[] = {format, GL_DEPTH24_STENCIL8};
        const GLenum attachments[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_STENCIL_ATTACHMENT};
        for (int i = 0; i < 2; ++i) {
            const GLuint made = renderbuffers[i].Generate(glGenRenderbuffers);
            Enqueue(glBindRenderbuffer, GL_RENDERBUFFER, made);
            // The formats repeat those of the textures: a depth blit needs equal formats on both
            // sides, and OpenGL ES asks the same of a multisampled colour resolve.
            Enqueue(glRenderbufferStorageMultisample, GL_RENDERBUFFER, samples, formats[i], width, height);
            Enqueue(glFramebufferRenderbuffer, GL_FRAMEBUFFER, attachments[i], GL_RENDERBUFFER, made);
        }
    }
    Gl::InvalidateCache();
}

HdrBuffers::~HdrBuffers() {
    for (GlName* name : {&multisampled, &resolved, &copied})
        name->Delete(glDeleteFramebuffers);
    for (GlName* name : {&colorTexture, &depthTexture, &depthCopy})
        name->Delete(glDeleteTextures);
    for (GlName& name : renderbuffers)
        name.Delete(glDeleteRenderbuffers);
}

// Leaves the target bound for drawing, so Bind must be called before the camera draws on.
void HdrBuffers::CopyTo(const GlName& framebuffer, GLbitfield what) const {
    Enqueue(glBindFramebuffer, GL_READ_FRAMEBUFFER, (samples ? multisampled : resolved).value);
    Enqueue(glBindFramebuffer, GL_DRAW_FRAMEBUFFER, framebuffer.value);
    // Depth can only be blitted with GL_NEAREST, and a multisampled source needs rectangles of
    // equal size.
    Enqueue(glBlitFramebuffer, 0, 0, width, height, 0, 0, width, height, what, GL_NEAREST);
    Gl::InvalidateCache();
}

GLuint HdrBuffers::ReadableDepth() {
    if (samples > 0) {
        CopyTo(resolved, GL_DEPTH_BUFFER_BIT);
        return depthTexture.value;
    }
    // An attachment cannot be sampled while it is rendered to.
    if (!copied) {
        const GLuint depth = MakeTexture(depthCopy, GL_DEPTH24_STENCIL8, GL_NEAREST);
        MakeFramebuffer(copied);
        Enqueue(glFramebufferTexture2D, GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, depth, 0);
    }
    CopyTo(copied, GL_DEPTH_BUFFER_BIT);
    return depthCopy.value;
}

GLuint HdrBuffers::ReadableColor() {
    if (samples > 0) CopyTo(resolved, GL_COLOR_BUFFER_BIT);
    return colorTexture.value;
}

HdrBuffers& HdrBufferPool::Get(int width, int height, int samples, bool hasAlpha, std::int64_t frame) {
    const auto fits = [&](const auto& known) {
        // A set whose resolved framebuffer has no name never fits, even at the right size.
        return known->IsAlive() && known->width == width && known->height == height &&
               known->samples == samples && known->hasAlpha == hasAlpha;
    };
    auto found = std::find_if(buffers.begin(), buffers.end(), fits);
    if (found == buffers.end()) {
        // While the window is being resized every frame has another size, so buffers unused in the last frame
        // are freed.
        std::erase_if(buffers, [&](const auto& known) { return frame - known->lastUsed > 1; });
        // The vector holds pointers, so references returned earlier survive its growth. They end
        // when their set is erased: a miss in frame 10 keeps sets last used in frame 9 and frees
        // those of frame 8.
        buffers.push_back(std::make_unique<HdrBuffers>(width, height, samples, hasAlpha));
        found = buffers.end() - 1;
    }
    (*found)->lastUsed = frame;
    return **found;
}

}  // namespace engine
