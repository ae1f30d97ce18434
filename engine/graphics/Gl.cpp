/*
 * Wraps OpenGL for a caller that doesn't own the context: commands are queued for the render
 * thread, and only calls that need an answer wait for it. The current program, bindings, viewport
 * and render state are remembered on the calling side, so a repeated setting is never queued. That
 * memory must match the context, hence Begin and Delete invalidate it. Begin and End also advance
 * a counter that ties each GlName to its context.
 */
#include "engine/graphics/Gl.h"

#include <cstring>
#include <map>
#include <vector>

#include "engine/base/Log.h"
#include "engine/system/Device.h"

namespace engine {
namespace {

// Asking for a name stalls until the render thread has caught up, so names are reserved in batches.
constexpr GLsizei kNamesPerBatch = 64;
std::map<void (*)(GLsizei, GLuint*), std::vector<GLuint>> spareNames;  // by the function that generated them

}  // namespace

GLuint GlName::Generate(void (*generate)(GLsizei, GLuint*)) {
    std::vector<GLuint>& names = spareNames[generate];
    if (names.empty()) {
        names.resize(kNamesPerBatch);
        // The first request of a kind waits; the next 63 are served from the batch without a
        // stall.
        RunAndWait([&] { generate(kNamesPerBatch, names.data()); });
    }
    value = names.back();
    names.pop_back();
    // Marks which context the name belongs to, so that names left from an earlier one can be told
    // apart.
    context = current;
    return value;
}

void GlName::Delete(void (*destroy)(GLsizei, const GLuint*)) {
    if (*this) {
        // The call runs later, when `value` is already 0, so it needs a copy and not the member's
        // address.
        Enqueue(destroy, 1, CopyOf(value));
        // Otherwise a new object with the same name would look bound already, and its bind would
        // be skipped.
        Gl::InvalidateCache();  // OpenGL may reuse the name
    }
    value = 0;
}

void Gl::Begin() {
    ++GlName::current;
    exists = true;
    InvalidateCache();
    // Set here because InvalidateCache leaves the viewport alone; a width of -1 matches no real
    // one.
    viewport = {-1, -1, -1, -1};
    // Waits, because the results are needed at once and the lambda writes shared state that the
    // caller may read next.
    RunAndWait([] {
        const char* extensions = reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));
        const auto supports = [&](const char* name) { return extensions && std::strstr(extensions, name); };
        const char* renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
        GLint major = 0, minor = 0;
        glGetIntegerv(GL_MAJOR_VERSION, &major);
        glGetIntegerv(GL_MINOR_VERSION, &minor);
        DeviceSpecs& device = Device();
        device.graphicsInterface = "OpenGLES3";
        device.graphicsName = renderer ? renderer : "";
        // Version 3.2 becomes 32.
        device.shaderLevel = major * 10 + minor;
        isSoftware = renderer && (std::strstr(renderer, "llvmpipe") || std::strstr(renderer, "softpipe"));
        device.hasGpu = !isSoftware;
        floatTargets = supports("GL_EXT_color_buffer_float");
        glGetIntegerv(GL_MAX_SAMPLES, &maxSamples);
        glGetIntegerv(GL_MAX_TEXTURE_SIZE, &maxTextureSize);
        if (supports("GL_EXT_texture_filter_anisotropic"))
            glGetIntegerv(GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT, &maxAnisotropy);
    });
    // Rows are tightly packed. The default alignment of 4 would expect a row of 5 RGB pixels, 15
    // bytes, to take up 16.
    Enqueue(glPixelStorei, GL_UNPACK_ALIGNMENT, 1);
    Enqueue(glPixelStorei, GL_PACK_ALIGNMENT, 1);
}

void Gl::End() {
    exists = false;
    // The spare names belong to the context that ends here and mean nothing in the next one, so
    // they are simply forgotten.
    spareNames.clear();
    ++GlName::current;
    textureBytes = meshBytes = 0;
    textures = meshes = 0;
}

void Gl::InvalidateCache() {
    // ~0u stands for unknown. 0 wouldn't do, as it is a valid binding: no program, or the default
    // framebuffer.
    program = vertexArray = framebuffer = ~0u;
    activeUnit = -1;
    boundTextures.fill(~0u);
    renderStateKnown = false;
}

void Gl::UseProgram(GLuint name) {
    if (program == name) return;
    Enqueue(glUseProgram, program = name);
}

void Gl::BindVertexArray(GLuint array) {
    if (vertexArray == array) return;
    Enqueue(glBindVertexArray, vertexArray = array);
}

void Gl::BindTexture(int unit, GLenum target, GLuint texture) {
    // Compares the name alone: OpenGL fixes a texture's target when it is first bound. The active
    // unit is left as it is on a match.
    if (boundTextures[unit] == texture) return;
    if (activeUnit != unit) Enqueue(glActiveTexture, GL_TEXTURE0 + (activeUnit = unit));
    Enqueue(glBindTexture, target, boundTextures[unit] = texture);
}

void Gl::BindTexture(int unit, const Texture& texture) {
    BindTexture(unit, Texture::GpuData::Target(texture.Shape()), texture.Gpu().Name(texture));
}

void Gl::EditTexture(GLenum target, GLuint texture) {
    // Uses a unit of its own and leaves boundTextures alone, so uploads don't disturb the bindings
    // for drawing. activeUnit is updated, so the next real bind switches back.
    Enqueue(glActiveTexture, GL_TEXTURE0 + (activeUnit = kUnits));
    Enqueue(glBindTexture, target, texture);
}

void Gl::BindFramebuffer(GLuint name, int width, int height) {
    if (framebuffer != name) Enqueue(glBindFramebuffer, GL_FRAMEBUFFER, framebuffer = name);
    // Set even if the framebuffer is unchanged: OpenGL's viewport isn't part of it, and an earlier
    // pass may have chosen a smaller area.
    Viewport(0, 0, width, height);
}

void Gl::BindFramebuffer(const RenderTarget& target) {
    BindFramebuffer(target.Gpu().Framebuffer(target), target.Width(), target.Height());
}

void Gl::Viewport(int x, int y, int width, int height) {
    const std::array<int, 4> wanted = {x, y, width, height};
    if (viewport == wanted) return;
    viewport = wanted;
    Enqueue(glViewport, x, y, width, height);
}

// Sends only the groups of state that differ from the last call, or all of them after
// InvalidateCache.
void Gl::Set(const RenderState& wanted) {
    if (renderStateKnown && renderState == wanted) return;
    const bool all = !renderStateKnown;
    const auto changed = [&](auto RenderState::*member) {
        return all || renderState.*member != wanted.*member;
    };
    const auto enable = [](GLenum what, bool on) { Enqueue(on ? glEnable : glDisable, what); };

    if (changed(&RenderState::blend)) {
        enable(GL_BLEND, wanted.blend != BlendMode::Off);
        // Alpha is accumulated separately, so that targets with a transparent background composite correctly.
        if (wanted.blend == BlendMode::Alpha)
            Enqueue(glBlendFuncSeparate, GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE,
                    GL_ONE_MINUS_SRC_ALPHA);
        else if (wanted.blend == BlendMode::Premultiplied)
            Enqueue(glBlendFunc, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        else if (wanted.blend == BlendMode::Add)
            Enqueue(glBlendFuncSeparate, GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
        else if (wanted.blend == BlendMode::Multiply)
            Enqueue(glBlendFuncSeparate, GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
    }
    if (changed(&RenderState::depthTest) || changed(&RenderState::depthWrite)) {
        // OpenGL writes depth only while the depth test is enabled.
        const bool always = wanted.depthTest == 0 || wanted.depthTest == 8;
        enable(GL_DEPTH_TEST, !always || wanted.depthWrite);
        Enqueue(glDepthFunc, always ? GL_ALWAYS : GL_NEVER + (wanted.depthTest - 1));
        Enqueue(glDepthMask, wanted.depthWrite);
    }
    if (changed(&RenderState::cull)) {
        enable(GL_CULL_FACE, wanted.cull != 0);
        Enqueue(glCullFace, wanted.cull == 1 ? GL_FRONT : GL_BACK);
    }
    if (changed(&RenderState::colorWrite)) {
        const GLboolean on = wanted.colorWrite;
        Enqueue(glColorMask, on, on, on, on);
    }
    if (changed(&RenderState::stencil)) {
        const bool marks = wanted.stencil == StencilMode::Mark;
        enable(GL_STENCIL_TEST, wanted.stencil != StencilMode::Off);
        // Mark draws everywhere and writes 1; the other modes draw only where there is no 1 yet.
        // Unmarked leaves the stencil as it is, while a mode that replaces it covers each pixel
        // once.
        Enqueue(glStencilFunc, marks ? GL_ALWAYS : GL_NOTEQUAL, 1, 0xFF);
        Enqueue(glStencilOp, GL_KEEP, GL_KEEP,
                wanted.stencil == StencilMode::Unmarked ? GL_KEEP : GL_REPLACE);
    }
    if (changed(&RenderState::offset)) {
        enable(GL_POLYGON_OFFSET_FILL, wanted.offset != 0);
        Enqueue(glPolygonOffset, wanted.offset, wanted.offset);
    }
    // Comes last, since `changed` compares with the old state by reference.
    renderState = wanted;
    renderStateKnown = true;
}

namespace {

/// Runs on the render thread. Returns 0 and sets `error` on failure.
GLuint Compile(GLenum stage, const std::string& text, std::string& error) {
    const GLuint shader = glCreateShader(stage);
    const char* start = text.c_str();
    glShaderSource(shader, 1, &start, nullptr);
    glCompileShader(shader);
    GLint succeeded = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &succeeded);
    if (succeeded) return shader;
    char message[1024] = {};
    glGetShaderInfoLog(shader, sizeof(message), nullptr, message);
    // Keeps the first line of the log, or all of it when there is no line break.
    error.assign(message, std::strcspn(message, "\n"));
    glDeleteShader(shader);
    return 0;
}

/// Runs on the render thread. Returns 0 and sets `error` on failure.
GLuint LinkShaders(GLuint vertex, GLuint fragment, std::string& error) {
    const GLuint program = glCreateProgram();
    glAttachShader(program, vertex);
    glAttachShader(program, fragment);
    glLinkProgram(program);
    GLint succeeded = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &succeeded);
    if (succeeded) return program;
    char message[1024] = {};
    glGetProgramInfoLog(program, sizeof(message), nullptr, message);
    error = message;
    glDeleteProgram(program);
    return 0;
}

}  // namespace

GLuint Gl::Link(std::string_view name, const std::string& vertexText, const std::string& fragmentText) {
    GLuint linked = 0;
    std::string error;
    RunAndWait([&] {
        const GLuint vertex = Compile(GL_VERTEX_SHADER, vertexText, error);
        // Skipped after a vertex error, so that `error` keeps the first message.
        const GLuint fragment = vertex ? Compile(GL_FRAGMENT_SHADER, fragmentText, error) : 0;
        if (fragment) linked = LinkShaders(vertex, fragment, error);
        // OpenGL keeps a deleted shader for as long as a program has it attached, so the linked
        // program isn't affected.
        glDeleteShader(vertex);  // 0 is ignored
        glDeleteShader(fragment);
    });
    // Logged on the calling thread; the caller gets 0 and has to cope with a missing program.
    if (!linked) LogError("shader {0}: {1}", name, error);
    return linked;
}

}  // namespace engine
