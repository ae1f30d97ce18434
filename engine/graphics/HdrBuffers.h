// Internal: the HDR targets that cameras render into before tone mapping.
#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Gl.h"

namespace engine {

/// An HDR colour buffer with a depth buffer. With MSAA there are two of each: multisampled and resolved.
class HdrBuffers {
public:
    HdrBuffers(int width, int height, int samples, bool hasAlpha);
    ~HdrBuffers();

    const int width, height, samples;
    const bool hasAlpha;  // has an alpha channel
    std::int64_t lastUsed = 0;

    void Bind() const { Gl::BindFramebuffer((samples ? multisampled : resolved).value, width, height); }
    /// Resolves what has been drawn so far, so that it can be sampled while drawing continues.
    GLuint ReadableDepth();
    GLuint ReadableColor();
    bool IsAlive() const { return static_cast<bool>(resolved); }

private:
    GLuint MakeTexture(GlName& name, GLenum format, GLint filter) const;
    void CopyTo(const GlName& framebuffer, GLbitfield what) const;

    GlName multisampled, resolved, copied;  // framebuffers
    GlName colorTexture, depthTexture, depthCopy;
    GlName renderbuffers[2];  // multisampled colour and depth
};

/// Buffers of the sizes that cameras use now.
class HdrBufferPool {
public:
    HdrBuffers& Get(int width, int height, int samples, bool hasAlpha, std::int64_t frame);
    void Clear() { buffers.clear(); }

private:
    std::vector<std::unique_ptr<HdrBuffers>> buffers;
};

}  // namespace engine
