// Internal: a parsed shader and its compiled variants.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/Gl.h"
#include "engine/graphics/Shader.h"

namespace engine {

/// The kind of pass that a variant is compiled for.
ENGINE_ENUM(DrawKind, Color, Depth, FullScreen, Shape)

struct Shader::Program {
    struct Slot {
        int property;
        Properties::Kind kind;
        GLint location;
        int unit = 0, count = 1;
        GLenum target = 0;
        bool isScaleOffset = false;
    };
    DrawKind kind;
    KeywordSet keywords;
    bool skinned;
    int detail;
    GlName name;
    std::vector<Slot> slots;
    GLint lightmapScaleOffset = -1, lightProbe = -1, fogMips = -1, receivesShadows = -1, clip = -1,
          opacity = -1, transform = -1;
};

struct Shader::Code {
    static constexpr int kMaxTextures = Gl::kFogUnit;  // the remaining texture units are the engine's
    struct Uniform {
        PropertyName name;
        Properties::Kind kind;
        std::string type;  // as GLSL says it
        int count = 1;
    };

    std::string common, vertex, surface, fullScreen, shape, varyings;
    std::vector<Uniform> uniforms;
    std::vector<std::pair<std::string, KeywordSet>> keywords;
    KeywordSet keywordMask = 0;
    std::vector<int> details;
    RenderState renderState;
    int depthProperty = -1, cullProperty = -1;  // material properties that override the render state
    int queue = 2000;
    bool lit = true, fog = true;
    bool tint = false;  // each instance brings a colour
    std::vector<std::unique_ptr<Program>> programs;

    ~Code();
    /// Compiles the variant on first use; null when compilation failed.
    Program* Variant(const Shader& shader, DrawKind kind, KeywordSet on, bool skinned);
    void AddKeyword(std::string_view name);
    /// Fills in the uniform locations of a linked program and assigns texture units. Runs on the render thread.
    void FindUniforms(Program& program) const;
    /// Whether the shared depth-only program can replace it.
    bool HasPlainDepth() const { return vertex.empty() && !IsCutOut(); }
    bool IsCutOut() const { return queue >= Shader::kCutOutQueue && queue < Shader::kFirstBlendedQueue; }
    /// The GLSL declarations of its uniforms and varyings.
    std::string Declarations() const;
    /// The #defines that select the variant, for both stages.
    std::string Defines(const Program& program) const;
    std::string VertexText(const Program& program) const;
    std::string FragmentText(const Program& program) const;
};

inline Shader::Program* VariantOf(const Shader& shader, DrawKind kind, KeywordSet keywords,
                                  bool skinned = false) {
    return shader.GetCode().Variant(shader, kind, keywords, skinned);
}

/// The GLSL around a shader's sections, which replace its marks //FUNCTIONS// and //BODY//; and the built-in shaders.
namespace shader_text {
extern const char* const kFrame;     // both stages: frame uniforms and colour helpers
extern const char* const kVertex;    // vertex stage
extern const char* const kFragment;  // fragment stage: lighting, fog and sky
extern const char *const kFullScreenVertex, *const kFullScreenFragment;
extern const char *const kShapeVertex, *const kShapeFragment;

struct BuiltIn {
    const char *name, *text;
    const char* sharedText = "";  // follows `text`, for shaders that differ only in their render state
};
std::span<const BuiltIn> BuiltIns();
}  // namespace shader_text

}  // namespace engine
