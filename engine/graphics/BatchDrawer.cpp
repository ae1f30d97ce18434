#include "engine/graphics/BatchDrawer.h"

#include <algorithm>

#include "engine/graphics/GpuMesh.h"

namespace engine {

void BatchDrawer::Begin() {
    statistics.renderers = statistics.drawCalls = statistics.triangles = 0;
    if (frameBuffer) return;
    for (GlName* buffer : {&frameBuffer, &instanceBuffer, &jointBuffer})
        buffer->Generate(glGenBuffers);
    emptyArray.Generate(glGenVertexArrays);
    // Defaults for attributes that a mesh lacks
    Enqueue(glVertexAttrib4f, Streams::kNormals, 0, 1, 0, 0);
    Enqueue(glVertexAttrib4f, Streams::kTangents, 1, 0, 0, 1);
    Enqueue(glVertexAttrib4f, Streams::kColors, 1, 1, 1, 1);
    Enqueue(glVertexAttrib4f, Streams::kSurfaces, 0, 1, 0, 1);
    for (int set = 0; set < Mesh::kUvSets; ++set)
        Enqueue(glVertexAttrib4f, Streams::kUv0 + set, 0, 0, 0, 0);
    Enqueue(glFrontFace, GL_CW);
}

void BatchDrawer::Free() {
    for (GlName* buffer : {&frameBuffer, &instanceBuffer, &jointBuffer})
        buffer->Delete(glDeleteBuffers);
    emptyArray.Delete(glDeleteVertexArrays);
}

void BatchDrawer::UploadFrame(const FrameUniforms& frame) {
    lamps = frame.air.w > 0;
    Enqueue(glBindBufferBase, GL_UNIFORM_BUFFER, 0, frameBuffer.value);
    Enqueue(glBufferData, GL_UNIFORM_BUFFER, sizeof(frame), CopyOf(frame), GL_STREAM_DRAW);
}

void BatchDrawer::UploadInstances(std::span<const DrawItem> items, std::span<const DrawOrder> order) {
    instances.resize(order.size());
    for (std::size_t i = 0; i < order.size(); ++i) {
        const DrawItem& item = items[order[i].item];
        const Matrix4 moved = item.instance ? *item.transform * item.instance->transform : Matrix4();
        const float* m = item.instance ? moved.m : item.transform->m;
        instances[i] = {{{m[0], m[4], m[8], m[12]}, {m[1], m[5], m[9], m[13]}, {m[2], m[6], m[10], m[14]}},
                        item.instance ? item.instance->tint : Vector4{1, 1, 1, 0}};
    }
    Enqueue(glBindBuffer, GL_ARRAY_BUFFER, instanceBuffer.value);
    Enqueue(glBufferData, GL_ARRAY_BUFFER, instances.size() * sizeof(Instance), CopyOf(instances),
            GL_STREAM_DRAW);
}

BatchDrawer::BakedLight BatchDrawer::BakedLightOf(const DrawItem& item, DrawKind kind) const {
    if (!bakedLighting || !item.renderer || kind != DrawKind::Color) return {};
    const int index = item.renderer->Lightmap();
    if (index >= 0 && index < std::ssize(bakedLighting->lightmaps))
        return {bakedLighting->lightmaps[index].get(), item.renderer->LightmapScaleOffset()};
    LightProbeAnchor* const anchor = item.renderer->ProbeAnchor();
    if (!anchor || bakedLighting->probes.IsEmpty()) return {};
    return {nullptr, {}, &anchor->Sample(*bakedLighting)};
}

void BatchDrawer::BindBakedLight(const Shader::Program& program, const BakedLight& light) const {
    if (light.lightmap) {
        const Vector4 transform = bakedLighting->LightmapTransform(light.lightmapScaleOffset);
        Enqueue(glUniform4fv, program.lightmapScaleOffset, 1, CopyOf(transform));
        Gl::BindTexture(13, GL_TEXTURE_2D, light.lightmap->Gpu().Name(*light.lightmap));
    } else if (light.probe) {
        Enqueue(glUniform4fv, program.lightProbe, sizeof(LightProbe) / sizeof(Vector4), CopyOf(*light.probe));
    }
}

void BatchDrawer::Submit(std::span<const DrawItem> items, std::span<const DrawOrder> order, DrawKind kind,
                         const Material* instead) {
    if (order.empty()) return;
    UploadInstances(items, order);
    const auto alone = [](const DrawItem& item) {  // cannot share a draw with others
        if (item.overrides && !item.overrides->IsEmpty()) return true;
        return item.renderer && item.renderer->IsSpecial();
    };
    for (std::size_t first = 0; first < order.size();) {
        const DrawItem& item = items[order[first].item];
        std::size_t end = first + 1;
        if (!alone(item)) {
            const BakedLight light = BakedLightOf(item, kind);
            for (; end < order.size(); ++end) {
                const DrawItem& next = items[order[end].item];
                if (next.mesh != item.mesh || next.subMesh != item.subMesh ||
                    next.material != item.material || alone(next) || BakedLightOf(next, kind) != light ||
                    (next.renderer && item.renderer &&
                     next.renderer->ReceivesShadows() != item.renderer->ReceivesShadows()))
                    break;
            }
        }
        DrawBatch(item, first, end - first, kind, instead ? *instead : *item.material);
        first = end;
    }
}

void BatchDrawer::Fill(const Shader::Program& program, const Material& material, const Properties* overrides,
                       bool light) {
    const Properties& own = material.Values();
    const Properties& defaults = material.Shader()->Defaults();
    for (const Shader::Program::Slot& slot : program.slots) {
        const Properties::Entry* entry = overrides ? overrides->Find(slot.property) : nullptr;
        if (!entry) entry = own.Find(slot.property);
        if (!entry) entry = globals.Find(slot.property);
        // A texture cannot stand for a number.
        const bool isUnfit = entry && entry->values.empty() && slot.kind != Properties::Kind::Texture;
        if (!entry || isUnfit) entry = defaults.Find(slot.property);
        if (slot.isScaleOffset) {
            const Vector4 whole = {1, 1, 0, 0};
            Enqueue(glUniform4fv, slot.location, 1, CopyOf(entry ? entry->values[0] : whole));
            continue;
        }
        if (!entry) continue;
        switch (slot.kind) {
            case Properties::Kind::Texture: {
                const Texture* texture = entry->texture.get();
                // A texture of another shape cannot stand here.
                if (!texture || Texture::GpuData::Target(texture->Shape()) != slot.target) {
                    if (slot.target != GL_TEXTURE_2D) {
                        Gl::BindTexture(slot.unit, slot.target, 0);
                        break;
                    }
                    texture = Texture::White().get();
                }
                const GLuint name = texture->Gpu().Name(*texture);
                Gl::BindTexture(slot.unit, slot.target, name);
                break;
            }
            case Properties::Kind::Float:
                Enqueue(glUniform1f, slot.location, entry->values[0].x);
                break;
            case Properties::Kind::Int:
                Enqueue(glUniform1i, slot.location, static_cast<int>(entry->values[0].x));
                break;
            case Properties::Kind::Matrix:
                if (entry->values.size() == 4)
                    Enqueue(glUniformMatrix4fv, slot.location, 1, false, CopyOf(std::span(entry->values)));
                break;
            case Properties::Kind::Color: {
                const Vector4& c = entry->values[0];
                const Vector4 linear = light ? SrgbToLinear({c.x, c.y, c.z, c.w}, 1, c.w) : c;
                Enqueue(glUniform4fv, slot.location, 1, CopyOf(linear));
                break;
            }
            case Properties::Kind::Vector:
                Enqueue(glUniform4fv, slot.location,
                        std::min<int>(slot.count, static_cast<int>(entry->values.size())),
                        CopyOf(std::span(entry->values)));
                break;
        }
    }
}

void BatchDrawer::BindJoints(const SkinnedMeshRenderer& renderer) {
    static std::vector<Matrix4>& places = *new std::vector<Matrix4>;
    const std::span<const Matrix4> rest = renderer.SharedMesh()->InverseBindMatrices();
    places.assign(SkinnedMeshRenderer::kMaxJoints, renderer.GetObject().LocalToWorld());
    for (std::size_t i = 0; i < renderer.joints.size() && i < places.size(); ++i) {
        if (const SceneObject* joint = renderer.joints[i].Get())
            places[i] = i < rest.size() ? joint->LocalToWorld() * rest[i] : joint->LocalToWorld();
    }
    Enqueue(glBindBufferBase, GL_UNIFORM_BUFFER, 1, jointBuffer.value);
    Enqueue(glBufferData, GL_UNIFORM_BUFFER, places.size() * sizeof(Matrix4), CopyOf(places), GL_STREAM_DRAW);
}

void BatchDrawer::DrawBatch(const DrawItem& item, std::size_t first, std::size_t count, DrawKind kind,
                            const Material& wanted) {
    const Mesh& mesh = *item.mesh;
    const auto* meshRenderer = item.renderer && item.renderer->IsSpecial()
                                   ? dynamic_cast<const MeshRenderer*>(item.renderer)
                                   : nullptr;
    const auto* skinned = dynamic_cast<const SkinnedMeshRenderer*>(meshRenderer);
    if (skinned && mesh.VertexJoints().empty() && mesh.IsReadable()) skinned = nullptr;

    const Material* material = &wanted;
    KeywordSet on = keywords | material->Keywords();
    static const KeywordSet kLightmap = KeywordBit("_LIGHTMAP"), kLightProbe = KeywordBit("_LIGHT_PROBE");
    const BakedLight bakedLight = BakedLightOf(item, kind);
    if (bakedLight.lightmap) on |= kLightmap;
    if (bakedLight.probe) on |= kLightProbe;
    // Unused features are compiled out: a software rasterizer would execute all of them.
    static const KeywordSet kLamps = KeywordBit("_LAMPS"), kTextured = KeywordBit("_TEXTURED");
    static const PropertyName kBaseMap("_BaseMap");
    if (lamps) on |= kLamps;
    if (material->Values().Has(kBaseMap) || (item.overrides && item.overrides->Has(kBaseMap)))
        on |= kTextured;
    Shader::Program* program = material->Shader()->GetCode().Get(*material->Shader(), kind, on, skinned);
    if (!program) {
        if (kind == DrawKind::Depth) return;
        material = Material::Missing().get();
        program = material->Shader()->GetCode().Get(*material->Shader(), kind, 0, skinned);
        if (!program) return;
    }
    const Shader::Code& code = material->Shader()->GetCode();
    Gl::UseProgram(program->name.value);
    Fill(*program, *material, item.overrides, true);
    if (program->fogMips >= 0) {
        static const PropertyName kCount("_CustomFogMipsCount"), kLinear("_CustomFogMipsSpreadLinear"),
            kExponential("_CustomFogMipsSpreadExp");
        Enqueue(glUniform3f, program->fogMips, globals.GetFloat(kCount), globals.GetFloat(kLinear),
                globals.GetFloat(kExponential));
    }

    Gl::State renderState = code.renderState;
    if (code.depthProperty >= 0)
        renderState.depthTest =
            static_cast<std::uint8_t>(material->GetNumber(code.depthProperty, renderState.depthTest));
    if (code.cullProperty >= 0)
        renderState.cull =
            static_cast<std::uint8_t>(material->GetNumber(code.cullProperty, renderState.cull));
    if (kind == DrawKind::Depth) {
        renderState = {.cull = renderState.cull, .colorWrite = false, .offset = 3.5f};
    } else if (program->receives >= 0) {
        Enqueue(glUniform1f, program->receives,
                !item.renderer || item.renderer->ReceivesShadows() ? 1.0f : 0.0f);
    }
    BindBakedLight(*program, bakedLight);
    Gl::Set(renderState);

    mesh.Gpu().Bind(mesh, meshRenderer ? meshRenderer->ExtraVertices().get() : nullptr);
    if (skinned) {
        BindJoints(*skinned);
    } else {
        Enqueue(glBindBuffer, GL_ARRAY_BUFFER, instanceBuffer.value);
        for (GLuint row = 0; row < 3; ++row) {
            const GLuint location = Streams::kJoints + row;
            Enqueue(glEnableVertexAttribArray, location);
            Enqueue(glVertexAttribPointer, location, 4, GL_FLOAT, false, sizeof(Instance),
                    BufferOffset{first * sizeof(Instance) + row * sizeof(Vector4)});
            Enqueue(glVertexAttribDivisor, location, 1);
        }
    }
    const std::vector<Mesh::GpuData::SubMesh>& parts = mesh.Gpu().subMeshes;
    if (item.subMesh < 0 || item.subMesh >= std::ssize(parts)) return;
    const Mesh::GpuData::SubMesh& part = parts[item.subMesh];
    const GLsizei indices = static_cast<GLsizei>(std::min<std::size_t>(part.count, mesh.IndexLimit()));
    if (indices == 0) return;
    constexpr GLuint kTint = Streams::kUv0 + 7;
    if (code.tint) {
        Enqueue(glEnableVertexAttribArray, kTint);
        Enqueue(glVertexAttribPointer, kTint, 4, GL_FLOAT, false, sizeof(Instance),
                BufferOffset{first * sizeof(Instance) + offsetof(Instance, tint)});
        Enqueue(glVertexAttribDivisor, kTint, 1);
    }
    Enqueue(glDrawElementsInstanced, part.topology, indices, mesh.Gpu().indexType,
            BufferOffset{part.firstByte}, static_cast<GLsizei>(count));
    if (code.tint) Enqueue(glDisableVertexAttribArray, kTint);
    ++statistics.drawCalls;
    statistics.triangles += indices / 3 * static_cast<int>(count);
}

void BatchDrawer::DrawFullScreen(const Material& material, const Texture* from, GLuint fromName) {
    const Shader::Code& code = material.Shader()->GetCode();
    Shader::Program* program = material.Shader()->GetCode().Get(*material.Shader(), DrawKind::FullScreen,
                                                                keywords | material.Keywords(), false);
    if (!program) return;
    Gl::UseProgram(program->name.value);
    Fill(*program, material, nullptr, false);
    if (from) fromName = from->Gpu().Name(*from);
    if (fromName) Gl::BindTexture(0, GL_TEXTURE_2D, fromName);  // "_MainTex" comes first
    Gl::Set({.blend = code.renderState.blend, .depthTest = 0, .cull = 0, .depthWrite = false});
    Gl::BindVertexArray(emptyArray.value);
    Enqueue(glDrawArrays, GL_TRIANGLES, 0, 3);
    ++statistics.drawCalls;
}

}  // namespace engine
