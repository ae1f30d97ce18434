#include "engine/graphics/Gl.h"

#include <cstring>
#include <vector>

#include "engine/base/Log.h"

namespace engine {

void Gl::Begin() {
    ++GlName::current;
    exists = true;
    Forget();
    const char* extensions = reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));
    const auto offers = [&](const char* name) { return extensions && std::strstr(extensions, name); };
    const char* renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    isSoftware = renderer && (std::strstr(renderer, "llvmpipe") || std::strstr(renderer, "softpipe"));
    floatTargets = offers("GL_EXT_color_buffer_float");
    glGetIntegerv(GL_MAX_SAMPLES, &maxSamples);
    if (offers("GL_EXT_texture_filter_anisotropic")) glGetIntegerv(0x84FF, &maxAnisotropy);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
}

void Gl::End() {
    exists = false;
    ++GlName::current;
    textureBytes = meshBytes = 0;
    textures = meshes = 0;
}

void Gl::Forget() {
    program = vertexArray = framebuffer = ~0u;
    activeUnit = -1;
    boundTextures.fill(~0u);
    renderStateKnown = false;
    viewport = {-1, -1, -1, -1};
}

void Gl::UseProgram(GLuint name) {
    if (program == name) return;
    glUseProgram(program = name);
}

void Gl::BindVertexArray(GLuint array) {
    if (vertexArray == array) return;
    glBindVertexArray(vertexArray = array);
}

void Gl::BindTexture(int unit, GLenum target, GLuint texture) {
    if (boundTextures[unit] == texture) return;
    if (activeUnit != unit) glActiveTexture(GL_TEXTURE0 + (activeUnit = unit));
    glBindTexture(target, boundTextures[unit] = texture);
}

void Gl::EditTexture(GLenum target, GLuint texture) {
    glActiveTexture(GL_TEXTURE0 + (activeUnit = kUnits));
    glBindTexture(target, texture);
}

void Gl::BindFramebuffer(GLuint name, int width, int height) {
    if (framebuffer != name) glBindFramebuffer(GL_FRAMEBUFFER, framebuffer = name);
    Viewport(0, 0, width, height);
}

void Gl::Viewport(int x, int y, int width, int height) {
    const std::array<int, 4> wanted = {x, y, width, height};
    if (viewport == wanted) return;
    viewport = wanted;
    glViewport(x, y, width, height);
}

void Gl::Set(const State& wanted) {
    if (renderStateKnown && renderState == wanted) return;
    const bool all = !renderStateKnown;
    const auto changed = [&](auto State::*member) { return all || renderState.*member != wanted.*member; };
    const auto turn = [](GLenum what, bool on) { on ? glEnable(what) : glDisable(what); };

    if (changed(&State::blend)) {
        turn(GL_BLEND, wanted.blend != Blend::Off);
        // Alpha is accumulated separately, so that targets with a transparent background composite correctly.
        if (wanted.blend == Blend::Alpha)
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        else if (wanted.blend == Blend::Premultiplied)
            glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        else if (wanted.blend == Blend::Add)
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
        else if (wanted.blend == Blend::Multiply)
            glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
    }
    if (changed(&State::depthTest) || changed(&State::depthWrite)) {
        // OpenGL writes depth only while the depth test is enabled.
        const bool always = wanted.depthTest == 0 || wanted.depthTest == 8;
        turn(GL_DEPTH_TEST, !always || wanted.depthWrite);
        glDepthFunc(always ? GL_ALWAYS : GL_NEVER + (wanted.depthTest - 1));
        glDepthMask(wanted.depthWrite);
    }
    if (changed(&State::cull)) {
        turn(GL_CULL_FACE, wanted.cull != 0);
        glCullFace(wanted.cull == 1 ? GL_FRONT : GL_BACK);
    }
    if (changed(&State::colorWrite)) {
        const GLboolean on = wanted.colorWrite;
        glColorMask(on, on, on, on);
    }
    if (changed(&State::stencil)) {
        const bool marks = wanted.stencil == StencilMode::Mark;
        turn(GL_STENCIL_TEST, wanted.stencil != StencilMode::Off);
        glStencilFunc(marks ? GL_ALWAYS : GL_NOTEQUAL, 1, 0xFF);
        glStencilOp(GL_KEEP, GL_KEEP, marks ? GL_REPLACE : GL_KEEP);
    }
    if (changed(&State::offset)) {
        turn(GL_POLYGON_OFFSET_FILL, wanted.offset != 0);
        glPolygonOffset(wanted.offset, wanted.offset);
    }
    renderState = wanted;
    renderStateKnown = true;
}

namespace {

GLuint Compile(std::string_view name, GLenum stage, const std::string& text) {
    const GLuint shader = glCreateShader(stage);
    const char* start = text.c_str();
    glShaderSource(shader, 1, &start, nullptr);
    glCompileShader(shader);
    GLint good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    if (good) return shader;
    char message[1024] = {};
    glGetShaderInfoLog(shader, sizeof(message), nullptr, message);
    if (char* end = std::strchr(message, '\n')) *end = 0;
    LogError("shader {0}: {1}", name, message);
    glDeleteShader(shader);
    return 0;
}

}  // namespace

GLuint Gl::Link(std::string_view name, const std::string& vertex, const std::string& fragment) {
    const GLuint first = Compile(name, GL_VERTEX_SHADER, vertex);
    const GLuint second = first ? Compile(name, GL_FRAGMENT_SHADER, fragment) : 0;
    GLuint linked = 0;
    if (second) {
        linked = glCreateProgram();
        glAttachShader(linked, first);
        glAttachShader(linked, second);
        glLinkProgram(linked);
        GLint good = 0;
        glGetProgramiv(linked, GL_LINK_STATUS, &good);
        if (!good) {
            char message[1024] = {};
            glGetProgramInfoLog(linked, sizeof(message), nullptr, message);
            LogError("shader {0}: {1}", name, message);
            glDeleteProgram(linked);
            linked = 0;
        }
    }
    if (first) glDeleteShader(first);
    if (second) glDeleteShader(second);
    return linked;
}

}  // namespace engine
