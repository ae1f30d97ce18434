// Internal: the HDR targets that cameras render into before tone mapping.
#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Gl.h"

namespace engine {

/// An HDR colour buffer with a depth buffer. With MSAA there are two of each: multisampled and resolved.
class HdrBuffers {
public:
    HdrBuffers(int width, int height, int samples, bool opacity);
    ~HdrBuffers();

    const int width, height, samples;
    const bool opacity;  // has an alpha channel
    std::int64_t lastUsed = 0;

    void Bind() const { Gl::BindFramebuffer((samples ? drawn : resolved).value, width, height); }
    /// Resolves what has been drawn so far, so that it can be sampled while drawing continues.
    GLuint ReadableDepth();
    GLuint ReadableColor();
    bool IsAlive() const { return static_cast<bool>(resolved); }

private:
    GLuint MakeTexture(GlName& name, GLenum format, GLint filter) const;
    void CopyTo(const GlName& framebuffer, GLbitfield what) const;

    GlName drawn, resolved, copied;  // framebuffers
    GlName lightTexture, depthTexture, depthCopy;
    GlName sampled[2];  // multisampled colour and depth
};

/// Buffers of the sizes that cameras use now.
class HdrBufferPool {
public:
    HdrBuffers& Get(int width, int height, int samples, bool opacity, std::int64_t frame);
    void Clear() { buffers.clear(); }

private:
    std::vector<std::unique_ptr<HdrBuffers>> buffers;
};

}  // namespace engine
