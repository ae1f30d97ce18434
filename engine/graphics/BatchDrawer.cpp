/*
 * Turns ordered draw items into instanced GL calls. Begin creates the buffers and resets the
 * statistics, and UploadFrame sends the frame's uniforms; both come before Submit. Submit uploads
 * one Instance per entry of the order, joins neighbours that can share a draw and passes each run
 * to DrawBatch, which has BindMaterial choose the shader variant and set uniforms and state.
 * DrawFullScreen is a separate path without mesh or instances.
 */
#include "engine/graphics/BatchDrawer.h"

#include <algorithm>

#include "engine/graphics/GpuMesh.h"

namespace engine {
namespace {

/// A missing texture, or one of the wrong shape, samples as white; as black in place of an array or cube map.
void BindTexture(const Shader::Program::Slot& slot, const Texture* texture) {
    // Something is bound in each case, as the unit would otherwise keep the texture of an earlier
    // draw.
    if (texture && Texture::GpuData::Target(texture->Shape()) == slot.target)
        Gl::BindTexture(slot.unit, *texture);
    else if (slot.target == GL_TEXTURE_2D)
        Gl::BindTexture(slot.unit, *Texture::White());
    else
        Gl::BindTexture(slot.unit, slot.target, 0);
}

RenderState RenderStateOf(const Material& material, DrawKind kind) {
    constexpr float kShadowBias = 3.5f;
    const Shader::Code& code = material.Shader()->GetCode();
    RenderState state = code.renderState;
    // An index below 0 means that the shader leaves this state fixed; otherwise the material's
    // number replaces it.
    if (code.depthProperty >= 0)
        state.depthTest = static_cast<std::uint8_t>(material.GetNumber(code.depthProperty, state.depthTest));
    if (code.cullProperty >= 0)
        state.cull = static_cast<std::uint8_t>(material.GetNumber(code.cullProperty, state.cull));
    // The depth pass takes over just the culling. The shader's blending and depth test do not
    // apply to it.
    if (kind == DrawKind::Depth) return {.cull = state.cull, .colorWrite = false, .offset = kShadowBias};
    return state;
}

}  // namespace

void BatchDrawer::Begin() {
    statistics.renderers = statistics.drawCalls = statistics.triangles = 0;
    // This one buffer stands for all the objects made below, which are created together.
    if (frameUniformBuffer) return;
    for (GlName* buffer : {&frameUniformBuffer, &instanceBuffer, &jointBuffer})
        buffer->Generate(glGenBuffers);
    emptyArray.Generate(glGenVertexArrays);
    // Defaults for attributes that a mesh lacks
    Enqueue(glVertexAttrib4f, Streams::kNormals, 0, 1, 0, 0);
    // GL reads these values where the array of an attribute is disabled. They belong to the
    // context and not to a vertex array, so they need not be repeated for each mesh.
    Enqueue(glVertexAttrib4f, Streams::kTangents, 1, 0, 0, 1);
    Enqueue(glVertexAttrib4f, Streams::kColors, 1, 1, 1, 1);
    Enqueue(glVertexAttrib4f, Streams::kSurfaces, 0, 1, 0, 1);
    for (int set = 0; set < Mesh::kUvSets; ++set)
        Enqueue(glVertexAttrib4f, Streams::kUv0 + set, 0, 0, 0, 0);
    // GL's own default is counter-clockwise; culling depends on this setting.
    Enqueue(glFrontFace, GL_CW);
}

void BatchDrawer::Free() {
    for (GlName* buffer : {&frameUniformBuffer, &instanceBuffer, &jointBuffer})
        buffer->Delete(glDeleteBuffers);
    emptyArray.Delete(glDeleteVertexArrays);
}

void BatchDrawer::UploadFrame(const FrameUniforms& frame) {
    // KeywordsOf reads this flag to choose shader variants, so the frame must be uploaded before
    // its items are submitted.
    hasLocalLights = frame.misc.w > 0;
    // Binding to the indexed block also binds the general uniform buffer target, which the next
    // call fills.
    Enqueue(glBindBufferBase, GL_UNIFORM_BUFFER, Gl::kFrameBlock, frameUniformBuffer.value);
    Enqueue(glBufferData, GL_UNIFORM_BUFFER, sizeof(frame), CopyOf(frame), GL_STREAM_DRAW);
}

// Instances are stored in draw order and not in item order, so a batch is a consecutive range of
// the buffer.
void BatchDrawer::UploadInstances(std::span<const DrawItem> items, std::span<const DrawOrder> order) {
    instances.resize(order.size());
    for (std::size_t i = 0; i < order.size(); ++i) {
        const DrawItem& item = items[order[i].item];
        // An item with an instance places it relative to the item's own transform.
        const Matrix4 combined = item.instance ? *item.transform * item.instance->transform : Matrix4();
        const float* m = item.instance ? combined.m : item.transform->m;
        // The matrix is stored by columns, so elements 0, 4, 8 and 12 form the first row with the
        // x translation at its end. The fourth row is left out, as it is constant for such
        // transforms.
        instances[i] = {{{m[0], m[4], m[8], m[12]}, {m[1], m[5], m[9], m[13]}, {m[2], m[6], m[10], m[14]}},
                        item.instance ? item.instance->tint : Vector4{1, 1, 1, 0}};
    }
    Enqueue(glBindBuffer, GL_ARRAY_BUFFER, instanceBuffer.value);
    Enqueue(glBufferData, GL_ARRAY_BUFFER, instances.size() * sizeof(Instance), CopyOf(instances),
            GL_STREAM_DRAW);
}

// Yields a lightmap, a probe sample or neither. A valid lightmap index takes precedence, and one
// outside the list falls back to the probes. Passes other than Color get no baked light.
BatchDrawer::BakedLight BatchDrawer::BakedLightOf(const DrawItem& item, DrawKind kind) const {
    if (!bakedLighting || !item.renderer || kind != DrawKind::Color) return {};
    const int index = item.renderer->Lightmap();
    if (index >= 0 && index < std::ssize(bakedLighting->lightmaps))
        return {bakedLighting->lightmaps[index].get(), item.renderer->LightmapScaleOffset()};
    LightProbeAnchor* const anchor = item.renderer->ProbeAnchor();
    if (!anchor || bakedLighting->probes.IsEmpty()) return {};
    // Points to the anchor's own sample, so renderers with the same anchor compare equal and can
    // share a draw.
    return {nullptr, {}, &anchor->Sample(*bakedLighting)};
}

void BatchDrawer::BindBakedLight(const Shader::Program& program, const BakedLight& light) const {
    if (light.lightmap) {
        const Vector4 transform = bakedLighting->LightmapTransform(light.lightmapScaleOffset);
        Enqueue(glUniform4fv, program.lightmapScaleOffset, 1, CopyOf(transform));
        Gl::BindTexture(Gl::kLightmapUnit, *light.lightmap);
    } else if (light.probe) {
        // The probe goes to the shader as an array of four-component vectors, so the order and
        // size of the fields in LightProbe are part of the shader's interface.
        Enqueue(glUniform4fv, program.lightProbe, sizeof(LightProbe) / sizeof(Vector4), CopyOf(*light.probe));
    }
}

void BatchDrawer::Submit(std::span<const DrawItem> items, std::span<const DrawOrder> order, DrawKind kind,
                         const Material* overrideMaterial) {
    if (order.empty()) return;
    UploadInstances(items, order);
    const auto isUnbatchable = [](const DrawItem& item) {  // cannot share a draw with others
        if (item.overrides && !item.overrides->IsEmpty()) return true;
        return item.renderer && item.renderer->NeedsOwnDrawCall();
    };
    // Joins neighbours only and does not reorder: items A, A, B, A become three draws. How well
    // items batch thus depends on the given order.
    for (std::size_t first = 0; first < order.size();) {
        const DrawItem& item = items[order[first].item];
        std::size_t end = first + 1;
        if (!isUnbatchable(item)) {
            // Baked light and shadow reception are set once per draw, so items that differ in them
            // must be split, even with equal mesh and material.
            const BakedLight light = BakedLightOf(item, kind);
            for (; end < order.size(); ++end) {
                const DrawItem& next = items[order[end].item];
                if (next.mesh != item.mesh || next.subMesh != item.subMesh ||
                    next.material != item.material || isUnbatchable(next) ||
                    BakedLightOf(next, kind) != light ||
                    (next.renderer && item.renderer &&
                     next.renderer->ReceivesShadows() != item.renderer->ReceivesShadows()))
                    break;
            }
        }
        // The first item stands for the whole batch when uniforms are set. Runs are split by the
        // items' own materials even when an override replaces them.
        DrawBatch(item, first, end - first, kind, overrideMaterial ? *overrideMaterial : *item.material);
        first = end;
    }
}

void BatchDrawer::SetUniforms(const Shader::Program& program, const Material& material,
                              const Properties* overrides, bool linearColors) {
    const Properties& own = material.Values();
    const Properties& defaults = material.Shader()->Defaults();
    for (const Shader::Program::Slot& slot : program.slots) {
        // The first hit wins: the item's overrides, then the material, then the globals, and last
        // the shader's defaults.
        const Properties::Entry* entry = overrides ? overrides->Find(slot.property) : nullptr;
        if (!entry) entry = own.Find(slot.property);
        if (!entry) entry = globals.Find(slot.property);
        // A texture is no value for a numeric uniform.
        const bool isMismatched = entry && entry->values.empty() && slot.kind != Properties::Kind::Texture;
        if (!entry || isMismatched) entry = defaults.Find(slot.property);
        if (slot.isScaleOffset) {
            // Without a value a texture is neither scaled nor shifted.
            const Vector4 identity = {1, 1, 0, 0};
            Enqueue(glUniform4fv, slot.location, 1, CopyOf(entry ? entry->values[0] : identity));
            continue;
        }
        // With no value anywhere the uniform keeps what the program last had.
        if (!entry) continue;
        switch (slot.kind) {
            case Properties::Kind::Texture:
                BindTexture(slot, entry->texture.get());
                break;
            case Properties::Kind::Float:
                Enqueue(glUniform1f, slot.location, entry->values[0].x);
                break;
            case Properties::Kind::Int:
                Enqueue(glUniform1i, slot.location, static_cast<int>(entry->values[0].x));
                break;
            case Properties::Kind::Matrix:
                // A matrix is stored as four vectors; any other number of them is not uploaded.
                if (entry->values.size() == 4)
                    Enqueue(glUniformMatrix4fv, slot.location, 1, false, CopyOf(std::span(entry->values)));
                break;
            case Properties::Kind::Color: {
                const Vector4& c = entry->values[0];
                // Colours are converted for drawing items, while DrawFullScreen passes false and
                // gets them as they are stored.
                const Vector4 linear = linearColors ? SrgbToLinear({c.x, c.y, c.z, c.w}, 1, c.w) : c;
                Enqueue(glUniform4fv, slot.location, 1, CopyOf(linear));
                break;
            }
            case Properties::Kind::Vector:
                // The smaller of the shader's array size and the number of values keeps the upload
                // within both. With 3 values for an array of 8, the other 5 elements stay as they
                // were.
                Enqueue(glUniform4fv, slot.location,
                        std::min<int>(slot.count, static_cast<int>(entry->values.size())),
                        CopyOf(std::span(entry->values)));
                break;
        }
    }
}

void BatchDrawer::BindJoints(const SkinnedMeshRenderer& renderer) {
    // Kept between calls to reuse its memory, and deliberately not destroyed at exit.
    static std::vector<Matrix4>& matrices = *new std::vector<Matrix4>;
    const std::span<const Matrix4> inverseBind = renderer.SharedMesh()->InverseBindMatrices();
    // Starts with the renderer's own transform in each slot, so that vertices of a missing joint
    // follow the object.
    matrices.assign(SkinnedMeshRenderer::kMaxJoints, renderer.GetObject().LocalToWorld());
    for (std::size_t i = 0; i < renderer.joints.size() && i < matrices.size(); ++i) {
        // The inverse bind matrix takes a vertex from the mesh into the joint's space, and the
        // joint's transform takes it on to the world. Joints beyond the limit of the loop are
        // ignored.
        if (const SceneObject* joint = renderer.joints[i].Get())
            matrices[i] =
                i < inverseBind.size() ? joint->LocalToWorld() * inverseBind[i] : joint->LocalToWorld();
    }
    Enqueue(glBindBufferBase, GL_UNIFORM_BUFFER, Gl::kJointsBlock, jointBuffer.value);
    Enqueue(glBufferData, GL_UNIFORM_BUFFER, matrices.size() * sizeof(Matrix4), CopyOf(matrices),
            GL_STREAM_DRAW);
}

// Unused features are compiled out: a software rasterizer would execute all of them.
KeywordSet BatchDrawer::KeywordsOf(const DrawItem& item, const Material& material,
                                   const BakedLight& light) const {
    static const Keyword kLightmap("_LIGHTMAP"), kLightProbe("_LIGHT_PROBE"), kLocalLights("_LOCAL_LIGHTS"),
        kTextured("_TEXTURED");
    static const PropertyName kBaseMap("_BaseMap");
    KeywordSet on = keywords | material.Keywords();
    if (light.lightmap) on |= kLightmap.Bit();
    if (light.probe) on |= kLightProbe.Bit();
    if (hasLocalLights) on |= kLocalLights.Bit();
    // A base map in the overrides is enough. The globals are not consulted here.
    if (material.Values().Has(kBaseMap) || (item.overrides && item.overrides->Has(kBaseMap)))
        on |= kTextured.Bit();
    return on;
}

// Returns the material that was really bound, which may be the one for missing shaders, or null
// when nothing can be drawn. The caller must use the result and not `wanted` for what depends on
// the shader.
const Material* BatchDrawer::BindMaterial(const DrawItem& item, const Material& wanted, DrawKind kind,
                                          bool skinned) {
    const BakedLight bakedLight = BakedLightOf(item, kind);
    const Material* material = &wanted;
    const Shader::Program* program =
        VariantOf(*wanted.Shader(), kind, KeywordsOf(item, wanted, bakedLight), skinned);
    // In the depth pass an item without a program is skipped; elsewhere it is drawn with the
    // replacement, without any keywords.
    if (!program && kind != DrawKind::Depth) {
        material = Material::Missing().get();
        program = VariantOf(*material->Shader(), kind, 0, skinned);
    }
    if (!program) return nullptr;

    Gl::UseProgram(program->name.value);
    SetUniforms(*program, *material, item.overrides, true);
    // A location below 0 means that this variant does not use the uniform.
    if (program->fogMips >= 0) {
        static const PropertyName kCount("_CustomFogMipsCount"), kLinear("_CustomFogMipsSpreadLinear"),
            kExponential("_CustomFogMipsSpreadExp");
        Enqueue(glUniform3f, program->fogMips, globals.GetFloat(kCount), globals.GetFloat(kLinear),
                globals.GetFloat(kExponential));
    }
    // Items without a renderer count as receiving shadows.
    if (kind != DrawKind::Depth && program->receivesShadows >= 0)
        Enqueue(glUniform1f, program->receivesShadows,
                !item.renderer || item.renderer->ReceivesShadows() ? 1.0f : 0.0f);
    BindBakedLight(*program, bakedLight);
    // Taken from the bound material, so a replacement also brings its own culling and depth test.
    Gl::Set(RenderStateOf(*material, kind));
    return material;
}

// The draw call used here has no parameter for a first instance, so the start of the attribute is
// moved instead: for first = 3 it begins three Instances into the buffer. The divisor of 1
// advances it once per instance. The instance buffer must be bound, as the pointer call records
// the current one.
void BatchDrawer::BindInstanceAttribute(GLuint location, std::size_t firstInstance, std::size_t offset) {
    Enqueue(glEnableVertexAttribArray, location);
    Enqueue(glVertexAttribPointer, location, 4, GL_FLOAT, false, sizeof(Instance),
            BufferOffset{firstInstance * sizeof(Instance) + offset});
    Enqueue(glVertexAttribDivisor, location, 1);
}

void BatchDrawer::DrawBatch(const DrawItem& item, std::size_t first, std::size_t count, DrawKind kind,
                            const Material& wanted) {
    const Mesh& mesh = *item.mesh;
    // Renderers that can be batched are treated as plain meshes and spared the casts.
    const auto* meshRenderer = item.renderer && item.renderer->NeedsOwnDrawCall()
                                   ? dynamic_cast<const MeshRenderer*>(item.renderer)
                                   : nullptr;
    const auto* skinned = dynamic_cast<const SkinnedMeshRenderer*>(meshRenderer);
    // A readable mesh without joint data is drawn as a rigid one. A mesh that is not readable
    // cannot be checked this way and stays skinned.
    if (skinned && mesh.VertexJoints().empty() && mesh.IsReadable()) skinned = nullptr;
    const Material* const material = BindMaterial(item, wanted, kind, skinned);
    if (!material) return;

    mesh.Gpu().Bind(mesh, meshRenderer ? meshRenderer->ExtraVertices().get() : nullptr);
    const std::vector<Mesh::GpuData::SubMesh>& subMeshes = mesh.Gpu().subMeshes;
    // An index without a sub-mesh draws nothing and is not counted.
    if (item.subMesh < 0 || item.subMesh >= std::ssize(subMeshes)) return;
    const Mesh::GpuData::SubMesh& subMesh = subMeshes[item.subMesh];
    const auto indices = static_cast<GLsizei>(std::min<std::size_t>(subMesh.count, mesh.IndexLimit()));
    if (indices == 0) return;

    // The model matrix takes the attribute locations of the joints, the tint that of the last UV set.
    constexpr GLuint kModelRows = Streams::kJoints, kTint = Streams::kUv0 + 7;
    const bool hasTint = material->Shader()->GetCode().tint;
    // Must follow the binding of the mesh and precede the attribute calls below, which record the
    // buffer that is bound at that moment.
    Enqueue(glBindBuffer, GL_ARRAY_BUFFER, instanceBuffer.value);
    if (skinned) BindJoints(*skinned);
    // A skinned mesh needs these locations for its joints, and its joint matrices already lead to
    // world space.
    for (GLuint row = 0; row < 3 && !skinned; ++row)
        BindInstanceAttribute(kModelRows + row, first, row * sizeof(Vector4));
    if (hasTint) BindInstanceAttribute(kTint, first, offsetof(Instance, tint));
    Enqueue(glDrawElementsInstanced, subMesh.topology, indices, mesh.Gpu().indexType,
            BufferOffset{subMesh.firstByte}, static_cast<GLsizei>(count));
    // The location is shared with the last UV set, so a tint left enabled would be read in its
    // place by a later draw.
    if (hasTint) Enqueue(glDisableVertexAttribArray, kTint);
    ++statistics.drawCalls;
    // Assumes lists of triangles: 36 indices drawn 10 times count as 120.
    statistics.triangles += indices / 3 * static_cast<int>(count);
}

void BatchDrawer::DrawFullScreen(const Material& material, const Texture* from, GLuint fromName) {
    const Shader::Code& code = material.Shader()->GetCode();
    Shader::Program* program =
        VariantOf(*material.Shader(), DrawKind::FullScreen, keywords | material.Keywords());
    if (!program) return;
    Gl::UseProgram(program->name.value);
    // There is no item and therefore no overrides.
    SetUniforms(*program, material, nullptr, false);
    // A texture takes precedence over a bare name. It is bound after the uniforms, so it replaces
    // what the material put on unit 0; with neither, the material's own texture stays.
    if (from) fromName = from->Gpu().Name(*from);
    if (fromName) Gl::BindTexture(0, GL_TEXTURE_2D, fromName);  // "_MainTex" comes first
    // Only the blending is taken from the shader's state.
    Gl::Set(RenderState::Overlay(code.renderState.blend));
    // This vertex array has no attributes, so the vertex shader has to derive the three corners
    // from the vertex index.
    Gl::BindVertexArray(emptyArray.value);
    Enqueue(glDrawArrays, GL_TRIANGLES, 0, 3);
    ++statistics.drawCalls;
}

}  // namespace engine
