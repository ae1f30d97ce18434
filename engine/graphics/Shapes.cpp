/*
 * Draws flat triangles over the viewport in the order of their parts, with masks nested through
 * the stencil buffer. Set and SetVertices change copies in main memory and note what is out of
 * date; the next Draw has GpuData::Bind create the buffers if need be and upload everything or
 * just the changed range. Draw then walks the parts, picks a material and shader variant for each,
 * and renews uniforms and stencil state where they differ from what was last set. SetVertices
 * can't add vertices, so Set has to come first.
 */
#include "engine/graphics/Shapes.h"

#include <algorithm>

#include "engine/graphics/Graphics.h"
#include "engine/graphics/SceneDrawer.h"

namespace engine {
namespace {

void BindTextures(const Shader::Program& program, const ShapePart& part) {
    static const PropertyName kMainTex("_MainTex"), kTextTex("_TextTex");
    for (const Shader::Program::Slot& slot : program.slots) {
        const bool isText = slot.property == kTextTex.Id();
        // Other texture slots belong to the material, and SetUniforms deals with them.
        if (slot.kind != Properties::Kind::Texture || (!isText && slot.property != kMainTex.Id())) continue;
        const std::shared_ptr<Texture>& texture = isText ? part.text : part.texture;
        Gl::BindTexture(slot.unit, texture ? *texture : *Texture::White());
    }
}

// A part is drawn where the stencil equals its mask. Mask 0 with step 1 marks an area with 1,
// parts with mask 1 then appear just inside it, and a nested mask raises 1 to 2. Drawing the same
// area with mask 1 and step -1 brings it back to 0.
void SetStencil(const ShapePart& part) {
    const bool on = part.mask > 0 || part.maskStep != 0;
    Enqueue(on ? glEnable : glDisable, GL_STENCIL_TEST);
    Enqueue(glStencilFunc, GL_EQUAL, part.mask, 0xFF);
    Enqueue(glStencilOp, GL_KEEP, GL_KEEP,
            part.maskStep > 0   ? GL_INCR
            : part.maskStep < 0 ? GL_DECR
                                : GL_KEEP);
}

}  // namespace

struct Shapes::GpuData {
    std::vector<ShapeVertex> vertices;
    std::vector<std::uint32_t> indices;
    // The half-open range of vertices not yet uploaded; empty when both are equal.
    std::size_t changedFirst = 0, changedEnd = 0;
    bool rebuild = true;
    GlName array, vertexBuffer, indexBuffer;

    ~GpuData() {
        vertexBuffer.Delete(glDeleteBuffers);
        indexBuffer.Delete(glDeleteBuffers);
        array.Delete(glDeleteVertexArrays);
    }

    // Creates the GL objects at the first draw, so shapes can be filled before there are graphics.
    void Bind() {
        if (!array) {
            vertexBuffer.Generate(glGenBuffers);
            indexBuffer.Generate(glGenBuffers);
            // The vertex array records the index buffer binding and the attributes, so it must be
            // bound before them.
            Gl::BindVertexArray(array.Generate(glGenVertexArrays));
            Enqueue(glBindBuffer, GL_ARRAY_BUFFER, vertexBuffer.value);
            Enqueue(glBindBuffer, GL_ELEMENT_ARRAY_BUFFER, indexBuffer.value);
            const auto attach = [](GLuint location, int count, GLenum type, std::size_t at) {
                Enqueue(glEnableVertexAttribArray, location);
                // Anything but floats is normalized: a colour byte of 255 reaches the shader as 1.
                Enqueue(glVertexAttribPointer, location, count, type, type != GL_FLOAT, sizeof(ShapeVertex),
                        BufferOffset{at});
            };
            attach(0, 2, GL_FLOAT, offsetof(ShapeVertex, position));
            attach(5, 2, GL_FLOAT, offsetof(ShapeVertex, uv));
            attach(3, 4, GL_UNSIGNED_BYTE, offsetof(ShapeVertex, color));
            attach(4, 4, GL_UNSIGNED_BYTE, offsetof(ShapeVertex, text));
            // The new buffers have no storage yet, so a partial upload would fail.
            rebuild = true;
        }
        Gl::BindVertexArray(array.value);
        // Unlike the index buffer, this binding isn't part of the vertex array.
        Enqueue(glBindBuffer, GL_ARRAY_BUFFER, vertexBuffer.value);
        if (rebuild) {
            Enqueue(glBufferData, GL_ARRAY_BUFFER, vertices.size() * sizeof(ShapeVertex), CopyOf(vertices),
                    GL_DYNAMIC_DRAW);
            Enqueue(glBufferData, GL_ELEMENT_ARRAY_BUFFER, indices.size() * 4, CopyOf(indices),
                    GL_DYNAMIC_DRAW);
        } else if (changedFirst < changedEnd) {
            const auto changed = std::span(vertices).subspan(changedFirst, changedEnd - changedFirst);
            Enqueue(glBufferSubData, GL_ARRAY_BUFFER, changedFirst * sizeof(ShapeVertex),
                    changed.size_bytes(), CopyOf(changed));
        }
        rebuild = false;
        changedFirst = changedEnd = 0;
    }
};

Shapes::Shapes() : gpu(std::make_unique<GpuData>()) {}
// Defined here, where GpuData is a complete type, as the unique_ptr needs for deleting it.
Shapes::~Shapes() = default;

void Shapes::Set(std::span<const ShapeVertex> vertices, std::span<const std::uint32_t> indices,
                 std::span<const ShapePart> newParts) {
    gpu->vertices.assign(vertices.begin(), vertices.end());
    gpu->indices.assign(indices.begin(), indices.end());
    // Also overrides a range left by SetVertices, which may not fit the new vertices; Bind clears
    // it after the full upload.
    gpu->rebuild = true;
    parts.assign(newParts.begin(), newParts.end());
}

void Shapes::SetVertices(std::size_t first, std::span<const ShapeVertex> vertices) {
    if (first + vertices.size() > gpu->vertices.size()) throw Error("vertices beyond the end of the shapes");
    if (vertices.empty()) return;
    std::copy(vertices.begin(), vertices.end(), gpu->vertices.begin() + first);
    // One range covers all changes: 10 to 20 and then 40 to 50 upload 10 to 50. An empty range
    // must not take part in the minimum, or its 0 would always win.
    const bool none = gpu->changedFirst == gpu->changedEnd;
    gpu->changedFirst = none ? first : std::min(gpu->changedFirst, first);
    gpu->changedEnd = std::max(gpu->changedEnd, first + vertices.size());
}

void Shapes::Draw(const Matrix4& transform, float opacity) const {
    if (parts.empty() || !Graphics::Exists()) return;
    static const auto& standard = Material::BuiltIn("Shape");
    static const auto& mask = Material::BuiltIn("Mask");

    BatchDrawer& drawer = SceneDrawer::Get().batches;
    const auto [x, y, width, height] = Gl::CurrentViewport();
    // From screen pixels to clip space
    Matrix4 toClip;
    // In a viewport 800 wide at x = 100, pixel 100 maps to -1 and pixel 900 to 1. Depth is
    // flattened to 0, so a transform can't push shapes out of the clip range.
    toClip.m[0] = 2.0f / width, toClip.m[5] = 2.0f / height, toClip.m[10] = 0;
    toClip.m[12] = -1 - 2.0f * x / width, toClip.m[13] = -1 - 2.0f * y / height;
    const Matrix4 toClipSpace = toClip * transform;

    // A texture that the part lacks is compiled out: a software rasterizer would sample both for each pixel.
    static const Keyword kImages("_IMAGES"), kText("_TEXT");
    const auto find = [](const Material& material, const ShapePart& part) {
        const KeywordSet textures = (part.texture ? kImages.Bit() : 0) | (part.text ? kText.Bit() : 0);
        return VariantOf(*material.Shader(), DrawKind::Shape, material.Keywords() | textures);
    };
    gpu->Bind();
    const Shader::Program* bound = nullptr;
    const Material* filled = nullptr;
    // -1 matches no real mask, so the first part drawn sets the stencil state whatever was left
    // before.
    int currentMask = -1, currentStep = 0;
    for (const ShapePart& part : parts) {
        if (part.indexCount == 0) continue;
        // A part that changes the mask uses the mask material even if it has its own.
        const Material* chosen = part.maskStep   ? mask.get()
                                 : part.material ? part.material.get()
                                                 : standard.get();
        const Shader::Program* program = find(*chosen, part);
        if (!program) program = find(*(chosen = standard.get()), part);  // its shader failed to compile
        if (!program) continue;
        const Material& material = *chosen;
        Gl::UseProgram(program->name.value);
        // Two materials may share a program, so both are compared.
        if (program != bound || &material != filled) {
            drawer.SetUniforms(*program, material, nullptr, false);
            Enqueue(glUniformMatrix4fv, program->transform, 1, false, CopyOf(toClipSpace.m));
            Enqueue(glUniform1f, program->opacity, opacity);
            bound = program, filled = &material;
        }
        BindTextures(*program, part);
        // A part without a clip gets a rectangle too large to cut anything, as the shader always
        // tests.
        const Rect clip = part.clip.value_or(Rect{-1e9f, -1e9f, 2e9f, 2e9f});
        Enqueue(glUniform4f, program->clip, clip.x, clip.y, clip.x + clip.width, clip.y + clip.height);
        RenderState state = RenderState::Overlay(material.Shader()->GetCode().renderState.blend);
        // Masks write to the stencil buffer alone.
        state.colorWrite = part.maskStep == 0;
        Gl::Set(state);
        if (part.mask != currentMask || part.maskStep != currentStep) {
            SetStencil(part);
            currentMask = part.mask, currentStep = part.maskStep;
        }
        Enqueue(glDrawElements, GL_TRIANGLES, static_cast<GLsizei>(part.indexCount), GL_UNSIGNED_INT,
                BufferOffset{part.firstIndex * sizeof(std::uint32_t)});
        ++drawer.statistics.drawCalls;
    }
    // The same condition as in SetStencil, so the test doesn't stay on for later draws.
    if (currentMask > 0 || currentStep != 0) Enqueue(glDisable, GL_STENCIL_TEST);
}

}  // namespace engine
