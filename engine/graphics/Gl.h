// Internal: a thin OpenGL layer with a state cache. Calls go through the render thread (RenderThread.h).
#pragma once

#include <GLES3/gl3.h>
// (the extensions need its types)
#include <GLES2/gl2ext.h>
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/graphics/RenderThread.h"
#include "engine/graphics/Texture.h"

namespace engine {

/// An OpenGL object name tagged with its context. Names die with their context: a stale one is invalid and
/// must not be deleted in a later context.
class GlName {
public:
    GLuint value = 0;
    explicit operator bool() const { return value != 0 && context == current; }
    void Take(GLuint name) { value = name, context = current; }
    /// Makes a new object with glGenBuffers or its like, and returns its name.
    GLuint Generate(void (*generate)(GLsizei, GLuint*));
    /// Deletes the object, if there is one, with glDeleteBuffers or its like.
    void Delete(void (*destroy)(GLsizei, const GLuint*));

    static inline int current = 0;  // grows with each context; see Gl::Begin

private:
    int context = 0;
};

/// How fragments are combined with the framebuffer.
enum class BlendMode : std::uint8_t { Off, Alpha, Premultiplied, Add, Multiply };
enum class StencilMode : std::uint8_t { Off, Mark, Unmarked, Once };

struct RenderState {
    BlendMode blend = BlendMode::Off;
    std::uint8_t depthTest = 4;  // 1 never, 2 less, 3 equal, 4 less or equal ... 8 always; 0 and 8 are alike
    std::uint8_t cull = 2;       // 0 none, 1 front faces, 2 back faces
    bool depthWrite = true, colorWrite = true;
    StencilMode stencil = StencilMode::Off;
    float offset = 0;  // polygon offset, away from the camera
    /// For full-screen passes and the interface: no depth test, no culling.
    static RenderState Overlay(BlendMode blend) {
        return {.blend = blend, .depthTest = 0, .cull = 0, .depthWrite = false};
    }

    friend bool operator==(const RenderState&, const RenderState&) = default;
};

/// Caches OpenGL state to skip redundant calls. Main thread only.
struct Gl {
    static bool Exists() { return exists; }
    static void Begin();
    static void End();
    /// Invalidates the cache after the state was changed past it.
    static void InvalidateCache();

    static void UseProgram(GLuint program);
    static void BindVertexArray(GLuint array);
    /// For the next draws.
    static void BindTexture(int unit, GLenum target, GLuint texture);
    /// Uploads it first if necessary.
    static void BindTexture(int unit, const Texture& texture);
    /// Binds a texture for upload or configuration, without disturbing the units that draw calls use.
    static void EditTexture(GLenum target, GLuint texture);
    static void BindFramebuffer(GLuint framebuffer, int width, int height);
    static void BindFramebuffer(const RenderTarget& target);
    static void Viewport(int x, int y, int width, int height);
    static const std::array<int, 4>& CurrentViewport() { return viewport; }

    static void Set(const RenderState& renderState);

    /// Texture units: materials use the first ones, the engine these.
    static constexpr int kFogUnit = 12, kLightmapUnit = 13, kDepthUnit = 14, kShadowUnit = 15, kUnits = 16;
    /// Binding points of the uniform blocks.
    static constexpr GLuint kFrameBlock = 0, kJointsBlock = 1;

    // GPU capabilities
    static inline bool floatTargets = false;
    static inline int maxSamples = 0;
    static inline int maxTextureSize = 2048;
    static inline int maxAnisotropy = 1;
    static inline bool isSoftware = false;  // a software rasterizer

    // GPU memory in use
    static inline std::size_t textureBytes = 0, meshBytes = 0;
    static inline int textures = 0, meshes = 0;

    /// Compiles and links a program; logs an error and returns 0 on failure.
    static GLuint Link(std::string_view name, const std::string& vertex, const std::string& fragment);

private:
    static inline bool exists = false;
    static inline GLuint program = 0, vertexArray = 0, framebuffer = 0;
    static inline int activeUnit = -1;
    static inline std::array<GLuint, kUnits> boundTextures = {};
    static inline RenderState renderState;
    static inline bool renderStateKnown = false;
    static inline std::array<int, 4> viewport = {};
};

/// A texture's GPU storage and, for render targets, its framebuffer.
struct Texture::GpuData {
    GlName texture, framebuffer, depthBuffer;
    std::size_t bytes = 0;
    std::vector<std::vector<std::byte>> layers;  // pixels waiting for upload, or kept for a readable texture
    std::vector<std::byte> compressed;           // instead of `layers`: unpacked only for the upload
    bool needsUpload = false, samplingChanged = true, released = false;
    bool isUsed = false;  // since the last EvictCompressed

    ~GpuData();
    void Free();
    /// Frees the GPU copies of `compressed` textures that were not drawn since the last call; the next draw uploads
    /// them again.
    static void EvictCompressed();
    static GLenum Target(TextureShape shape);
    /// Uploads pending data and returns the GL name, creating the texture if needed.
    GLuint Name(const Texture& texture);
    GLuint Framebuffer(const RenderTarget& target);

private:
    // These act on the texture that is bound for editing.
    void Allocate(const Texture& texture);
    void UploadPending(const TextureOptions& options);
    static void ApplySampling(const Texture& texture);
};

}  // namespace engine
