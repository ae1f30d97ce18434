// Internal: the GPU's interface and what its state is.
#pragma once

#include <GLES3/gl3.h>
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/graphics/Texture.h"

namespace engine {

/// Names on the GPU die with their context: one made by an earlier context is worth nothing, and must not be
/// deleted in a later one.
class GlName {
public:
    GLuint value = 0;
    explicit operator bool() const { return value != 0 && context == current; }
    void Take(GLuint name) { value = name, context = current; }
    void Drop() { value = 0; }

    static inline int current = 0;  // grows with each context; see Gl::Begin

private:
    int context = 0;
};

/// How triangles meet what is already there.
enum class BlendMode : std::uint8_t { Off, Alpha, Premultiplied, Add, Multiply };
enum class StencilMode : std::uint8_t { Off, Mark, Unmarked };

struct RenderState {
    BlendMode blend = BlendMode::Off;
    std::uint8_t depthTest = 4;  // 1 never, 2 less, 3 equal, 4 less or equal ... 8 always; 0 and 8 are alike
    std::uint8_t cull = 2;       // 0 none, 1 front faces, 2 back faces
    bool depthWrite = true, colorWrite = true;
    StencilMode stencil = StencilMode::Off;
    float offset = 0;  // away from the eye
    friend bool operator==(const RenderState&, const RenderState&) = default;
};

/// Remembers what is set, so that setting it again costs nothing. All calls are for the main thread.
struct Gl {
    static bool Exists() { return exists; }
    static void Begin();
    static void End();
    /// After somebody else may have changed things.
    static void Forget();

    static void UseProgram(GLuint program);
    static void BindVertexArray(GLuint array);
    /// For the next draws.
    static void BindTexture(int unit, GLenum target, GLuint texture);
    /// To fill or set it up; what draws read stays bound.
    static void EditTexture(GLenum target, GLuint texture);
    static void BindFramebuffer(GLuint framebuffer, int width, int height);
    static void Viewport(int x, int y, int width, int height);
    static const std::array<int, 4>& ViewportNow() { return viewport; }

    using State = RenderState;
    using Blend = BlendMode;
    static void Set(const State& renderState);

    static constexpr int kUnits = 16;

    // What this GPU offers
    static inline bool floatTargets = false;
    static inline int maxSamples = 0;
    static inline int maxAnisotropy = 1;
    static inline bool isSoftware = false;  // the processor draws

    // What lies on the GPU now
    static inline std::size_t textureBytes = 0, meshBytes = 0;
    static inline int textures = 0, meshes = 0;

    /// A program of these two texts; 0, and a logged error that names it, when the GPU refuses them.
    static GLuint Link(std::string_view name, const std::string& vertex, const std::string& fragment);

private:
    static inline bool exists = false;
    static inline GLuint program = 0, vertexArray = 0, framebuffer = 0;
    static inline int activeUnit = -1;
    static inline std::array<GLuint, kUnits> boundTextures = {};
    static inline State renderState;
    static inline bool renderStateKnown = false;
    static inline std::array<int, 4> viewport = {};
};

/// A texture's memory on the GPU, and for targets what draws into it.
struct Texture::GpuData {
    GlName texture, framebuffer, depthBuffer;
    std::size_t bytes = 0;
    std::vector<std::vector<std::byte>> layers;  // what is to be sent, or is kept because it is readable
    bool toSend = false, samplingChanged = true, released = false;

    ~GpuData();
    void Free();
    static GLenum Target(TextureShape shape);
    /// Sends what is waiting and gives the name; makes the texture when there is none.
    GLuint Name(const Texture& texture);
    GLuint Framebuffer(const RenderTarget& target);
};

}  // namespace engine
