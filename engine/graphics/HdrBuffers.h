// Internal: what cameras draw into before it becomes a picture.
#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Gl.h"

namespace engine {

/// Light, with a depth buffer. With several samples a pixel there are two of each: one to draw into, one to read.
class HdrBuffers {
public:
    HdrBuffers(int width, int height, int samples, bool opacity);
    ~HdrBuffers();

    const int width, height, samples;
    const bool opacity;  // else what is drawn covers everything
    std::int64_t lastUsed = 0;

    void Bind() const { Gl::BindFramebuffer((samples ? drawn : resolved).value, width, height); }
    /// What has been drawn so far, to be read while more is drawn.
    GLuint ReadableDepth();
    GLuint ReadableColor();
    bool IsAlive() const { return static_cast<bool>(resolved); }

private:
    GLuint MakeTexture(GlName& name, GLenum format, GLint filter) const;
    void CopyTo(const GlName& framebuffer, GLbitfield what) const;

    GlName drawn, resolved, copied;  // framebuffers
    GlName lightTexture, depthTexture, depthCopy;
    GlName sampled[2];  // light and depth with several samples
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
