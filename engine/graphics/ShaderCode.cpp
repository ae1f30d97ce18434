/*
 * Compiles the variants of a shader when they are first asked for and keeps them in its Code.
 * Variant reduces the request to what makes a difference to this shader, looks for a matching
 * program and otherwise puts together the text of both stages, links them and has FindUniforms
 * record the locations. Both stages draw on the same Defines and Declarations, so that they agree
 * about uniforms and varyings. Failures are kept as well, so a broken variant is not tried at
 * every draw.
 */
#include "engine/graphics/ShaderCode.h"

#include "engine/base/Text.h"
#include "engine/graphics/SceneDrawer.h"
#include "engine/graphics/ShaderList.h"

namespace engine {

namespace {

constexpr GLuint kFailed = ~0u;  // the name of a program that did not compile, so that it is logged only once

/// As a ShaderList names it.
std::string NameOfVariant(const Shader& shader, KeywordSet on) {
    // Keywords that are set for all shaders are left out, since CompileVariant adds those of the
    // moment when it reads the name back.
    std::string text = shader.Path();
    for (const auto& [name, bit] : shader.GetCode().keywords) {
        if (on & bit & ~SceneDrawer::Get().batches.keywords) text += " " + name;
    }
    return text;
}

}  // namespace

// A name that is added again changes nothing, so `keywords` has one entry for each bit and Defines
// writes no macro twice.
void Shader::Code::AddKeyword(std::string_view name) {
    const KeywordSet bit = Keyword(name).Bit();
    if (!(keywordMask & bit)) keywords.emplace_back(name, bit);
    keywordMask |= bit;
}

// The GL name is passed by value because this object is gone when the queued call runs. Entries
// without a usable program are skipped.
Shader::Code::~Code() {
    for (const auto& program : programs) {
        if (program->name) Enqueue(glDeleteProgram, program->name.value);
    }
}

Shader::Program* Shader::Code::Variant(const Shader& shader, DrawKind kind, KeywordSet on, bool skinned) {
    // Only colour passes are lit and fogged; each needless variant costs the driver more than a megabyte.
    static const KeywordSet kShading = Keyword("_LIGHTMAP").Bit() | Keyword("_LIGHT_PROBE").Bit() |
                                       Keyword("_LOCAL_LIGHTS").Bit() | Keyword("_SIMPLE_LIGHTING").Bit() |
                                       Keyword("_FOG_CUBEMAP").Bit() | Keyword("_FOG_PROBES").Bit();
    // Keywords that the shader doesn't declare are dropped here, so they lead to no further
    // programs with the same text.
    on &= kind == DrawKind::Color ? keywordMask : keywordMask & ~kShading;
    int detail = 0;
    // Takes the highest detail up to the maximum, or the lowest one if all are above it. Details
    // 100, 200 and 600 give 200 for a maximum of 300, and 100 for a maximum of 50. Without any the
    // detail stays 0.
    for (const int offered : details) {
        if (offered <= shader.MaximumDetail() || detail == 0) detail = offered;
    }
    Program* program = nullptr;
    for (const auto& known : programs) {
        if (known->kind == kind && known->keywords == on && known->skinned == skinned &&
            known->detail == detail)
            program = known.get();
    }
    // A variant that failed before gives null without another attempt. An entry with neither a
    // program nor the mark is compiled again.
    if (program && (program->name || program->name.value == kFailed))
        return program->name ? program : nullptr;

    // An existing entry is reused, which avoids a duplicate. It is reset first because
    // FindUniforms appends to its slots.
    if (!program) program = programs.emplace_back(std::make_unique<Program>()).get();
    *program = {};
    program->kind = kind;
    program->keywords = on;
    program->skinned = skinned;
    program->detail = detail;
    const GLuint linked = Gl::Link(shader.Path(), VertexText(*program), FragmentText(*program));
    if (!linked) {
        program->name.value = kFailed;
        return nullptr;
    }
    program->name.Take(linked);
    // Only these are listed because CompileVariant can ask for no others: it requests unskinned
    // colour variants.
    if (kind == DrawKind::Color && !skinned) ShaderList::Compiled().push_back(NameOfVariant(shader, on));
    // FindUniforms sets sampler uniforms, and glUniform1i acts on the program in use.
    Gl::UseProgram(linked);
    // The wait lets the lambda refer to `program`, and the locations are complete when the caller
    // gets it.
    RunAndWait([&] { FindUniforms(*program); });
    return program;
}

void Shader::Code::FindUniforms(Program& program) const {
    const GLuint linked = program.name.value;
    // GLSL ES 3.00 cannot state the binding point of a block in its text, so it is assigned here.
    // A program that doesn't use the block has no index for it.
    if (const GLuint block = glGetUniformBlockIndex(linked, "Frame"); block != GL_INVALID_INDEX)
        glUniformBlockBinding(linked, block, Gl::kFrameBlock);
    if (const GLuint block = glGetUniformBlockIndex(linked, "Joints"); block != GL_INVALID_INDEX)
        glUniformBlockBinding(linked, block, Gl::kJointsBlock);
    const auto find = [&](const char* name) { return glGetUniformLocation(linked, name); };
    int unit = 0;
    for (const Uniform& uniform : uniforms) {
        const std::string name(uniform.name.Text());
        // Declarations adds an _ST vector to sampler2D uniforms. The name is looked up for every
        // uniform, and where it doesn't exist the location is -1.
        if (const GLint at = find((name + "_ST").c_str()); at >= 0)
            program.slots.push_back(
                {PropertyName(name + "_ST").Id(), Properties::Kind::Vector, at, 0, 1, 0, true});
        const GLint at = find(name.c_str());
        // The GLSL compiler removes unused uniforms. They get neither a slot nor a texture unit:
        // if the second of three textures is unused, the others get units 0 and 1. A unit
        // therefore belongs to one variant and must be read from its slot.
        if (at < 0) continue;
        Program::Slot slot{uniform.name.Id(), uniform.kind, at, 0, uniform.count};
        if (uniform.kind == Properties::Kind::Texture) {
            slot.unit = unit++;
            slot.target = uniform.type == "samplerCube"      ? GL_TEXTURE_CUBE_MAP
                          : uniform.type == "sampler2DArray" ? GL_TEXTURE_2D_ARRAY
                                                             : GL_TEXTURE_2D;
            glUniform1i(at, slot.unit);
        }
        program.slots.push_back(slot);
    }
    // The engine's own textures have fixed units. Where a program lacks one of them the location
    // is -1, which glUniform1i ignores.
    glUniform1i(find("_ShadowMap"), Gl::kShadowUnit);
    glUniform1i(find("_DepthTexture"), Gl::kDepthUnit);
    glUniform1i(find("_Lightmap"), Gl::kLightmapUnit);
    glUniform1i(find("_CustomFogCubemap"), Gl::kFogUnit);
    program.lightmapScaleOffset = find("_LightmapScaleOffset");
    program.lightProbe = find("_LightProbe");
    program.fogMips = find("_FogMips");
    program.receivesShadows = find("_ReceivesShadows");
    program.clip = find("_Clip");
    program.opacity = find("_Opacity");
    program.transform = find("_Transform");
}

// Samplers are declared highp because GLSL ES gives sampler2D and samplerCube low precision by
// default and sampler2DArray none at all. A count of 1 or less is declared without brackets.
std::string Shader::Code::Declarations() const {
    std::string text;
    for (const Uniform& uniform : uniforms) {
        const std::string name(uniform.name.Text());
        text += "uniform " + std::string(uniform.type.starts_with("sampler") ? "highp " : "") + uniform.type +
                " " + name + (uniform.count > 1 ? "[" + std::to_string(uniform.count) + "]" : "") + ";\n";
        if (uniform.type == "sampler2D") text += "uniform vec4 " + name + "_ST;\n";
    }
    // The varyings are written with INOUT, which the vertex stage defines as `out` and the
    // fragment stage as `in`.
    return text + varyings;
}

// What is off stays undefined instead of being 0, so the GLSL has to test it with #ifdef. DETAIL
// is the exception: it is always defined, as a number.
std::string Shader::Code::Defines(const Program& program) const {
    std::string text = "#define DETAIL " + std::to_string(program.detail) + "\n";
    const auto define = [&](const std::string& name, bool on) {
        if (on) text += "#define " + name + " 1\n";
    };
    for (const auto& [name, bit] : keywords)
        define(name, program.keywords & bit);
    define("SKINNED", program.skinned);
    define("LIT", lit);
    define("FOG", fog);
    define("TINT", tint);
    define("CUT_OUT", IsCutOut());
    define("DEPTH_ONLY", program.kind == DrawKind::Depth);
    return text;
}

std::string Shader::Code::VertexText(const Program& program) const {
    const char* const main = program.kind == DrawKind::FullScreen ? shader_text::kFullScreenVertex
                             : program.kind == DrawKind::Shape    ? shader_text::kShapeVertex
                                                                  : shader_text::kVertex;
    // The #version line has to come first. The defines precede everything that may test them, and
    // the declarations precede the shader's functions, which may use its uniforms.
    return "#version 300 es\n#define VERTEX 1\n#define INOUT out\n" + Defines(program) + shader_text::kFrame +
           Declarations() + common + ReplaceAll(main, "//BODY//", vertex);
}

std::string Shader::Code::FragmentText(const Program& program) const {
    const std::string version = "#version 300 es\n#define FRAGMENT 1\n#define INOUT in\n";
    // Depth is written without any fragment code. Cut-out shaders are the exception: they need
    // their surface section here too, so they go on to the full text below.
    if (program.kind == DrawKind::Depth && !IsCutOut())
        return version + "precision mediump float;\nvoid main() {}\n";
    // Unlike in the vertex stage, the functions go to the place that the surrounding text marks
    // for them, not in front of it.
    const auto complete = [&](const char* main, const std::string& body) {
        return version + Defines(program) + shader_text::kFrame + Declarations() +
               ReplaceAll(ReplaceAll(main, "//FUNCTIONS//", common), "//BODY//", body);
    };
    if (program.kind == DrawKind::FullScreen) return complete(shader_text::kFullScreenFragment, fullScreen);
    if (program.kind == DrawKind::Shape) return complete(shader_text::kShapeFragment, shape);
    return complete(shader_text::kFragment, surface);
}

}  // namespace engine
