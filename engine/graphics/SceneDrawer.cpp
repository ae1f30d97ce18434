#include "engine/graphics/SceneDrawer.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <tuple>

#include "engine/base/Log.h"
#include "engine/graphics/MeshOnCard.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

// By quality level, from the plainest
constexpr int kSamples[] = {0, 2, 4, 4, 4};
constexpr int kShadowSizes[] = {0, 1024, 1024, 1536, 2048};
constexpr int kCascades[] = {0, 1, 2, 2, 3};

float Light1(float shown) {
    return shown <= 0.04045f ? shown / 12.92f : std::pow((shown + 0.055f) / 1.055f, 2.4f);
}
/// A colour as a screen shows it, as linear light.
Vector4 ToLight(Color color, float strength = 1, float w = 1) {
    return {Light1(color.r) * strength, Light1(color.g) * strength, Light1(color.b) * strength, w};
}

Vector4 WithW(Vector3 v, float w) {
    return {v.x, v.y, v.z, w};
}

Matrix4 Scaled(float x, float y, float z, float moveX, float moveY, float moveZ) {
    Matrix4 m;
    m.m[0] = x, m.m[5] = y, m.m[10] = z;
    m.m[12] = moveX, m.m[13] = moveY, m.m[14] = moveZ;
    return m;
}

GLuint MakeBuffer() {
    GLuint name;
    glGenBuffers(1, &name);
    return name;
}

}  // namespace

// --- What cameras draw into

void LightBuffers::Free() {
    for (CardName* name : {&light, &resolved}) {
        if (*name) glDeleteFramebuffers(1, &name->value);
        name->Drop();
    }
    for (CardName* name : {&lightTexture, &depthTexture}) {
        if (*name) glDeleteTextures(1, &name->value);
        name->Drop();
    }
    for (CardName& name : buffers) {
        if (name) glDeleteRenderbuffers(1, &name.value);
        name.Drop();
    }
    if (Gl::Exists()) Gl::Forget();
}

void LightBuffers::Make(int newWidth, int newHeight, int newSamples, bool newOpacity) {
    width = newWidth, height = newHeight, samples = newSamples, opacity = newOpacity;
    const GLenum format = !Gl::floatTargets ? GL_RGB10_A2 : opacity ? GL_RGBA16F : GL_R11F_G11F_B10F;
    const auto texture = [&](CardName& name, GLenum stored, GLint filter) {
        GLuint made;
        glGenTextures(1, &made);
        name.Take(made);
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, made);
        glTexStorage2D(GL_TEXTURE_2D, 1, stored, width, height);
        for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
        for (const GLenum size : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, size, filter);
        return made;
    };
    const auto framebuffer = [](CardName& name) {
        GLuint made;
        glGenFramebuffers(1, &made);
        name.Take(made);
        glBindFramebuffer(GL_FRAMEBUFFER, made);
    };
    texture(lightTexture, format, GL_LINEAR);
    texture(depthTexture, GL_DEPTH_COMPONENT24, GL_NEAREST);
    framebuffer(resolved);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, lightTexture.value, 0);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depthTexture.value, 0);
    if (samples > 0) {
        framebuffer(light);
        const GLenum formats[] = {format, GL_DEPTH_COMPONENT24};
        const GLenum places[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT};
        for (int i = 0; i < 2; ++i) {
            GLuint made;
            glGenRenderbuffers(1, &made);
            buffers[i].Take(made);
            glBindRenderbuffer(GL_RENDERBUFFER, made);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, formats[i], width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, places[i], GL_RENDERBUFFER, made);
        }
    }
    Gl::Forget();
}

bool SceneDrawer::SmoothsAfterwards() const {
    // Several samples cost a graphics card little and a processor half of the frame.
    return Gl::isSoftware && qualityLevel < 4;
}

LightBuffers& SceneDrawer::BuffersFor(const Camera& camera, int width, int height) {
    const int samples = SmoothsAfterwards() ? 0 : std::min(kSamples[qualityLevel], Gl::mostSamples);
    const bool opacity = camera.clear == CameraClear::Color && camera.background.a < 1;
    LightBuffers* found = nullptr;
    for (const auto& known : buffers) {
        if (known->resolved && known->width == width && known->height == height &&
            known->samples == samples && known->opacity == opacity)
            found = known.get();
    }
    if (!found) {
        // Sizes change with the window; what was not used for a second goes.
        std::erase_if(buffers, [&](const auto& known) { return frameNumber - known->lastUsed > 60; });
        found = buffers.emplace_back(std::make_unique<LightBuffers>()).get();
        found->Make(width, height, samples, opacity);
    }
    found->lastUsed = frameNumber;
    return *found;
}

void SceneDrawer::Resolve(LightBuffers& buffers, bool color, bool depth) {
    if (buffers.samples == 0) return;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, buffers.light.value);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, buffers.resolved.value);
    const int w = buffers.width, h = buffers.height;
    glBlitFramebuffer(0, 0, w, h, 0, 0, w, h,
                      (color ? GL_COLOR_BUFFER_BIT : 0) | (depth ? GL_DEPTH_BUFFER_BIT : 0), GL_NEAREST);
    Gl::Forget();
}

// --- The frame

SceneDrawer& SceneDrawer::Get() {
    static SceneDrawer& drawer = *new SceneDrawer;
    return drawer;
}
SceneDrawer::~SceneDrawer() = default;

void SceneDrawer::Free() {
    buffers.clear();
    for (CardName* buffer : {&frameBuffer, &instanceBuffer, &jointBuffer}) {
        if (*buffer) glDeleteBuffers(1, &buffer->value);
        buffer->Drop();
    }
    if (shadowMap) glDeleteTextures(1, &shadowMap.value);
    if (shadowFramebuffer) glDeleteFramebuffers(1, &shadowFramebuffer.value);
    if (emptyArray) glDeleteVertexArrays(1, &emptyArray.value);
    shadowMap.Drop();
    shadowFramebuffer.Drop();
    emptyArray.Drop();
    shadowSize = 0;
}

void SceneDrawer::BeginFrame() {
    ++frameNumber;
    statistics.renderers = statistics.drawCalls = statistics.triangles = 0;
    if (!frameBuffer) {
        frameBuffer.Take(MakeBuffer());
        instanceBuffer.Take(MakeBuffer());
        jointBuffer.Take(MakeBuffer());
        GLuint array;
        glGenVertexArrays(1, &array);
        emptyArray.Take(array);
        // What corners have whose mesh has no such list
        glVertexAttrib4f(Streams::kNormals, 0, 1, 0, 0);
        glVertexAttrib4f(Streams::kTangents, 1, 0, 0, 1);
        glVertexAttrib4f(Streams::kColors, 1, 1, 1, 1);
        glVertexAttrib4f(Streams::kSurfaces, 0, 1, 0, 1);
        for (int set = 0; set < Mesh::kUvSets; ++set)
            glVertexAttrib4f(Streams::kUv0 + set, 0, 0, 0, 0);
        glFrontFace(GL_CW);
    }
    if (!sky) {
        skyMesh.SetVertices(std::vector<Vector3>{{-1, -1, 0}, {-1, 3, 0}, {3, -1, 0}});
        skyMesh.SetIndices(std::vector<std::uint32_t>{0, 1, 2});
        sky = std::make_shared<Material>("Sky");
        contact = std::make_shared<Material>("ContactShadows");
        contactApply = std::make_shared<Material>("ContactShadowsApply");
        bloomStart = std::make_shared<Material>("BloomStart");
        blur = std::make_shared<Material>("Blur");
        blurAdd = std::make_shared<Material>("BlurAdd");
        develop = std::make_shared<Material>("Develop");
        smooth = std::make_shared<Material>("Smooth");
        plain = std::make_shared<Material>("Lit");
    }
    for (Renderer* renderer : RenderList::Get().renderers)
        renderer->Prepare();
}

void SceneDrawer::DrawFrame(RenderTarget& screen) {
    BeginFrame();
    Camera::BeginFrame();
    std::vector<Camera*>& cameras = RenderList::Get().cameras;
    // Textures first, since the others may show them; then those of one target together.
    std::sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) {
        const auto order = [](const Camera* camera) {
            return std::tuple(camera->target ? camera->target->Id().slot : ~0u, camera->depth,
                              camera->Id().slot);
        };
        return order(a) < order(b);
    });
    // Callbacks may switch cameras on and off.
    static std::vector<Handle<Camera>>& order = *new std::vector<Handle<Camera>>;
    order.assign(cameras.begin(), cameras.end());
    const auto joins = [&](std::size_t i) {  // draws on top of the one before
        return i > 0 && i < order.size() && order[i] && order[i - 1] &&
               (order[i]->clear == CameraClear::Depth || order[i]->clear == CameraClear::Nothing) &&
               order[i]->target == order[i - 1]->target && order[i]->viewport == order[i - 1]->viewport;
    };
    for (std::size_t i = 0; i < order.size(); ++i) {
        Camera* camera = order[i].Get();
        if (!camera || !camera->IsRunning()) continue;
        RenderTarget& target = camera->target ? *camera->target : screen;
        DrawCamera(*camera, target, !joins(i), !joins(i + 1));
    }
    order.clear();
    EndFrame();
}

void SceneDrawer::DrawNow(Camera& camera) {
    if (!camera.target) return;
    BeginFrame();
    DrawCamera(camera, *camera.target, true, true);
}

void SceneDrawer::EndFrame() {
    // Walked by number: hooks may add and remove renderers.
    std::vector<Renderer*>& renderers = RenderList::Get().renderers;
    for (std::size_t i = 0; i < renderers.size(); ++i) {
        Renderer& renderer = *renderers[i];
        if (renderer.visible == renderer.seen) {
            renderer.seen = false;
            continue;
        }
        renderer.visible = renderer.seen;
        renderer.seen = false;
        const SceneObject& object = renderer.GetObject();
        for (std::size_t at = 0; at < object.Components().size(); ++at) {
            Component& component = *object.Components()[at];
            component.Guard("OnVisible",
                            [&] { renderer.visible ? component.OnVisible() : component.OnInvisible(); });
        }
    }
}

// --- One camera

void SceneDrawer::FillFrame(const Camera& camera, const Vector2& size) {
    const Environment& air = Environment::Get();
    const SceneObject& object = camera.GetObject();
    frame = {};
    frame.view = camera.View();
    frame.viewProjection = camera.Projection() * frame.view;
    const float time = World::Exists() ? static_cast<float>(World::Current().Time()) : 0;
    frame.camera = WithW(object.Position(), time);
    const Matrix4 projection = camera.Projection();
    const Vector3 right = object.Right() / projection.m[0], up = object.Up() / projection.m[5];
    frame.right = WithW(right, size.x);
    frame.up = WithW(up, size.y);
    frame.forward = WithW(object.Forward(), camera.farClip);

    const Light* sun = nullptr;
    for (const Light* light : RenderList::Get().lights) {
        if (light->kind == LightKind::Sun && (!sun || light->strength > sun->strength)) sun = light;
    }
    frame.sunDirection = {0, 1, 0, 0};
    if (sun) {
        frame.sunDirection = WithW(-sun->GetObject().Forward(), sun->shadows && camera.shadows ? 1 : 0);
        frame.sunColor = ToLight(sun->color, sun->strength, qualityLevel >= 2 ? air.shadowSoftness : 0);
    }
    frame.zenith = ToLight(air.zenith, 1, air.horizonHeight);
    frame.horizon = ToLight(air.horizon, 1, air.ambient);
    frame.ground = ToLight(air.ground, 1, air.clouds);
    frame.sunGlow = ToLight(air.sunGlow, sun ? 1 : 0, air.sunGlowSize);
    frame.cloudColor = ToLight(air.cloudColor);
    frame.fogColor = ToLight(air.fogColor, 1, air.fog ? static_cast<float>(air.fogMode) : 0);
    frame.fog = {air.fogStart, 1 / std::max(0.01f, air.fogEnd - air.fogStart), air.fogDensity,
                 std::max(0.01f, air.fogHeight)};

    // The eight other lights that matter most here
    struct Near {
        float weight;
        const Light* light;
    } chosen[FrameBlock::kLights];
    int count = 0;
    for (const Light* light : RenderList::Get().lights) {
        if (light->kind == LightKind::Sun) continue;
        const float away = Distance(light->GetObject().Position(), object.Position());
        const float weight = light->strength * light->range / (1 + std::max(0.0f, away - light->range));
        int at = count;
        while (at > 0 && chosen[at - 1].weight < weight)
            --at;
        if (at == FrameBlock::kLights) continue;
        count = std::min(count + 1, FrameBlock::kLights);
        for (int i = count - 1; i > at; --i)
            chosen[i] = chosen[i - 1];
        chosen[at] = {weight, light};
    }
    for (int i = 0; i < count; ++i) {
        const Light& light = *chosen[i].light;
        frame.lightPlaces[i] = WithW(light.GetObject().Position(), 1 / std::max(0.01f, light.range));
        const bool spot = light.kind == LightKind::Spot;
        const float half = light.angle * 0.5f;
        frame.lightColors[i] = ToLight(light.color, light.strength,
                                       spot ? std::cos(half * (1 - light.softness) * kRadians) + 1e-4f : -1);
        frame.lightDirections[i] = WithW(light.GetObject().Forward(), spot ? std::cos(half * kRadians) : -2);
    }
    frame.air = {air.fogSunGlow, camera.nearClip, air.exposure, static_cast<float>(count)};
}

void SceneDrawer::SendFrame(const FrameBlock& block) {
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, frameBuffer.value);
    glBufferData(GL_UNIFORM_BUFFER, sizeof(block), &block, GL_STREAM_DRAW);
}

SceneDrawer::Frustum SceneDrawer::FrustumOf(const Matrix4& m) {
    const auto row = [&](int i) { return Vector4{m.m[i], m.m[4 + i], m.m[8 + i], m.m[12 + i]}; };
    const Vector4 w = row(3);
    Frustum frustum;
    for (int axis = 0; axis < 3; ++axis) {
        const Vector4 r = row(axis);
        frustum.planes[axis * 2] = {w.x + r.x, w.y + r.y, w.z + r.z, w.w + r.w};
        frustum.planes[axis * 2 + 1] = {w.x - r.x, w.y - r.y, w.z - r.z, w.w - r.w};
    }
    return frustum;
}

bool SceneDrawer::Frustum::Holds(const Bounds& box) const {
    for (const Vector4& p : planes) {
        const float reach =
            std::abs(p.x) * box.extents.x + std::abs(p.y) * box.extents.y + std::abs(p.z) * box.extents.z;
        if (p.x * box.center.x + p.y * box.center.y + p.z * box.center.z + p.w < -reach) return false;
    }
    return true;
}

void SceneDrawer::Add(const Item& item, float distance) {
    const Material& material = *item.material;
    const std::uint64_t queue = static_cast<std::uint64_t>(std::clamp(material.Queue(), 0, 4095));
    const std::uint32_t number = static_cast<std::uint32_t>(items.size());
    items.push_back(item);
    if (queue < 2500) {
        // Same program, then same material, then same mesh: the cheapest order.
        const std::uint64_t shader = material.Shader()->Id().slot & 0x3FFF,
                            own = material.Id().slot & 0x3FFFF,
                            mesh = (item.mesh->Id().slot * 4 + static_cast<std::uint32_t>(item.subMesh)) &
                                   0xFFFFF;
        solid.push_back({queue << 52 | shader << 38 | own << 20 | mesh, number});
    } else {
        const int layer = item.renderer ? item.renderer->SortingLayer() : 0;
        const int order = item.renderer ? item.renderer->SortingOrder() : 0;
        // Positive floats sort like their bits; far ones come first.
        std::uint32_t bits;
        const float away = std::max(distance, 0.0f);
        std::memcpy(&bits, &away, sizeof(bits));
        clear.push_back({queue << 52 | static_cast<std::uint64_t>(std::clamp(layer, 0, 255)) << 44 |
                             static_cast<std::uint64_t>(std::clamp(order + 32768, 0, 65535)) << 28 |
                             (~bits >> 4 & 0xFFFFFFF),
                         number});
    }
}

void SceneDrawer::Collect(Camera& camera, const Frustum& frustum) {
    items.clear();
    solid.clear();
    clear.clear();
    const Vector3 eye = camera.GetObject().Position(), ahead = camera.GetObject().Forward();
    for (Renderer* renderer : RenderList::Get().renderers) {
        if (renderer->hiddenByLod || !(camera.layerMask >> renderer->GetObject().Layer() & 1)) continue;
        const Mesh* mesh = renderer->DrawnMesh();
        if (!mesh || mesh->VertexCount() == 0) continue;
        const Bounds& box = renderer->WorldBounds();
        if (!frustum.Holds(box)) continue;
        renderer->seen = true;
        ++statistics.renderers;
        const float distance = Dot(box.center - eye, ahead);
        const Matrix4* place = renderer->DrawnPlace();
        const Properties* overrides = renderer->overrides.IsEmpty() ? nullptr : &renderer->overrides;
        const int subMeshes = mesh->SubMeshCount(), count = static_cast<int>(renderer->materials.size());
        const std::span<const Renderer::Instance> many = renderer->Instances();
        for (int i = 0; i < std::max(subMeshes, count); ++i) {
            // What has no materials at all shows the colours of its corners.
            const Material* material = i < count ? renderer->materials[i].get()
                                       : count   ? nullptr
                                                 : plain.get();
            Item item = {mesh,      material ? material : Material::Missing().get(),
                         place,     renderer,
                         overrides, std::min(i, subMeshes - 1)};
            if (many.empty()) Add(item, distance);
            for (const Renderer::Instance& instance : many) {
                item.instance = &instance;
                Add(item, distance);
            }
        }
    }
    for (const Camera::Extra& extra : camera.extras) {
        const Vector3 center = extra.place.Point(extra.mesh->GetBounds().center);
        Add({extra.mesh.get(), extra.material.get(), &extra.place, nullptr, extra.overrides.get(),
             extra.subMesh},
            Dot(center - eye, ahead));
    }
    const auto byKey = [](const Entry& a, const Entry& b) {
        return a.key != b.key ? a.key < b.key : a.item < b.item;
    };
    std::sort(solid.begin(), solid.end(), byKey);
    std::sort(clear.begin(), clear.end(), byKey);
}

void SceneDrawer::DrawShadows(const Camera& camera) {
    const int wanted = Gl::isSoftware ? std::min(kShadowSizes[qualityLevel], 1024) : kShadowSizes[qualityLevel];
    const int cascades = kCascades[qualityLevel];
    const float distance = std::min(Environment::Get().shadowDistance, camera.farClip);
    if (frame.sunDirection.w == 0 || wanted == 0 || distance <= 0) {
        frame.sunDirection.w = 0;
        return;
    }
    if (!shadowMap || shadowSize != wanted) {
        if (shadowMap) glDeleteTextures(1, &shadowMap.value);
        if (shadowFramebuffer) glDeleteFramebuffers(1, &shadowFramebuffer.value);
        GLuint texture, framebuffer;
        glGenTextures(1, &texture);
        shadowMap.Take(texture);
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, wanted * cascades, wanted);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
        for (const GLenum what : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, what, GL_LINEAR);
        for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
        glGenFramebuffers(1, &framebuffer);
        shadowFramebuffer.Take(framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, texture, 0);
        shadowSize = wanted;
        Gl::Forget();
    }

    // Each part of the view gets a square of the map, fitted to a ball so that its size never changes, and
    // moved in whole texels: edges stay calm while the camera turns.
    const Vector3 toSun = {frame.sunDirection.x, frame.sunDirection.y, frame.sunDirection.z};
    const Quaternion turn = Inverse(
        Quaternion::LookRotation(-toSun, std::abs(toSun.y) > 0.99f ? Vector3::Forward() : Vector3::Up()));
    const Matrix4 toLight = Matrix4::Place({}, turn, Vector3::One());
    const SceneObject& eye = camera.GetObject();
    const Matrix4 projection = camera.Projection();
    const float wide = 1 / projection.m[0], high = 1 / projection.m[5];
    float ends[FrameBlock::kCascades];
    Gl::BindFramebuffer(shadowFramebuffer.value, wanted * cascades, wanted);
    Gl::Set({.cull = 0, .colorWrite = false});
    glClear(GL_DEPTH_BUFFER_BIT);

    FrameBlock map = frame;
    float start = camera.nearClip;
    for (int i = 0; i < FrameBlock::kCascades; ++i) {
        if (i >= cascades) {
            ends[i] = distance;
            frame.shadowScales[i] = frame.shadowScales[i - 1];
            frame.shadowOffsets[i] = frame.shadowOffsets[i - 1];
            continue;
        }
        const float part = float(i + 1) / cascades;
        const float end = ends[i] = distance * std::pow(part, 2.2f);
        // The smallest ball around this piece of the view
        float center, radius;
        if (camera.orthographic) {
            center = (start + end) / 2;
            radius = std::sqrt(wide * wide + high * high + (end - center) * (end - center));
        } else {
            const float slope = wide * wide + high * high;
            center = std::min((start + end) / 2 * (1 + slope), end);
            radius = std::sqrt(std::max((end - center) * (end - center) + end * end * slope,
                                        (center - start) * (center - start) + start * start * slope));
        }
        const float texel = 2 * radius / wanted;
        Vector3 middle = toLight.Point(eye.Position() + eye.Forward() * center);
        middle = {std::floor(middle.x / texel) * texel, std::floor(middle.y / texel) * texel, middle.z};
        const float behind = radius + 150;  // what stands towards the sun throws shadows too
        const Matrix4 view = Scaled(1 / radius, 1 / radius, 2 / (behind + radius), -middle.x / radius,
                                    -middle.y / radius, -1 - 2 * (middle.z - behind) / (behind + radius)) *
                             toLight;
        map.viewProjection = view;
        const Frustum frustum = FrustumOf(view);

        items.clear();
        casters.clear();
        for (Renderer* renderer : RenderList::Get().renderers) {
            if (!renderer->castsShadows || renderer->hiddenByLod ||
                !(camera.layerMask >> renderer->GetObject().Layer() & 1))
                continue;
            const Mesh* mesh = renderer->DrawnMesh();
            if (!mesh || mesh->VertexCount() == 0) continue;
            const Bounds& box = renderer->WorldBounds();
            // Too small to leave more than a dot
            if (box.extents.x + box.extents.y + box.extents.z < texel * 2 || !frustum.Holds(box)) continue;
            for (int subMesh = 0; subMesh < mesh->SubMeshCount(); ++subMesh) {
                const int count = static_cast<int>(renderer->materials.size());
                const Material* material =
                    count ? renderer->materials[std::min(subMesh, count - 1)].get() : nullptr;
                if (material ? material->Queue() >= 2500 : count > 0) continue;
                // All that need no program of their own are drawn together.
                const bool simple = !material || material->Shader()->GetCode().HasPlainDepth();
                const std::uint64_t look = simple ? 0 : material->Id().slot;
                casters.push_back({look << 32 | (mesh->Id().slot * 4 + static_cast<std::uint32_t>(subMesh)),
                                   static_cast<std::uint32_t>(items.size())});
                const bool own = !simple && !renderer->overrides.IsEmpty();
                items.push_back({mesh, simple ? plain.get() : material, renderer->DrawnPlace(), renderer,
                                 own ? &renderer->overrides : nullptr, subMesh});
            }
        }
        std::sort(casters.begin(), casters.end(),
                  [](const Entry& a, const Entry& b) { return a.key < b.key; });
        Gl::Viewport(i * wanted, 0, wanted, wanted);
        SendFrame(map);
        Submit(casters, DrawKind::Depth);

        // From -1..1 to this square of the map
        const float depth = behind + radius;
        frame.shadowScales[i] = {0.5f / (cascades * radius), 0.5f / radius, 1 / depth, texel};
        frame.shadowOffsets[i] = {(i + 0.5f) / cascades - middle.x * frame.shadowScales[i].x,
                                  0.5f - middle.y * frame.shadowScales[i].y, (behind - middle.z) / depth, 0};
        start = end;
    }
    frame.shadowTurn = toLight;
    frame.cascades = {ends[0], ends[1], distance, 0};
}

void SceneDrawer::DrawCamera(Camera& camera, RenderTarget& target, bool begins, bool ends) {
    const Rect part = {std::round(camera.viewport.x * target.Width()),
                       std::round(camera.viewport.y * target.Height()),
                       std::round(camera.viewport.width * target.Width()),
                       std::round(camera.viewport.height * target.Height())};
    if (part.width < 1 || part.height < 1) return;
    Camera::BeforeCull(camera);
    Camera::BeforeCamera(camera);
    for (LodGroup* group : RenderList::Get().lodGroups)
        group->Choose(camera);
    FillFrame(camera, part.Size());
    DrawShadows(camera);
    Collect(camera, FrustumOf(frame.viewProjection));
    Camera::BeforeRender(camera);

    LightBuffers& light = BuffersFor(camera, static_cast<int>(part.width), static_cast<int>(part.height));
    SendFrame(frame);
    Gl::BindFramebuffer((light.samples ? light.light : light.resolved).value, light.width, light.height);
    if (camera.clear != CameraClear::Nothing || begins) {
        Gl::Set({});
        const Vector4 color = ToLight(camera.background, 1, camera.background.a);
        const bool wantsColor = begins && camera.clear != CameraClear::Sky;
        if (wantsColor) glClearColor(color.x, color.y, color.z, color.w);
        glClear(GL_DEPTH_BUFFER_BIT | (wantsColor ? GL_COLOR_BUFFER_BIT : 0));
    }
    if (shadowMap) Gl::BindTexture(15, GL_TEXTURE_2D, shadowMap.value);
    static const PropertyName kFogCube("_CustomFogCubemap");
    if (const std::shared_ptr<Texture> cube = globals.GetTexture(kFogCube);
        cube && cube->Shape() == TextureShape::Cube)
        Gl::BindTexture(12, GL_TEXTURE_CUBE_MAP, cube->Card().Name(*cube));

    RunPasses(camera, PassPoint::BeforeSolid);
    Submit(solid, DrawKind::Color);
    RunPasses(camera, PassPoint::AfterSolid);
    const float contactStrength = Environment::Get().contactShadows;
    const bool wantsContact =
        camera.postProcessing && contactStrength > 0 && qualityLevel >= 2 && !light.opacity;
    if (wantsContact || camera.depthTexture) Resolve(light, false, true);
    if (wantsContact) DrawContactShadows(camera, light);
    Gl::BindFramebuffer((light.samples ? light.light : light.resolved).value, light.width, light.height);
    if (camera.clear == CameraClear::Sky && begins) {
        const auto& own = Environment::Get().skyMaterial;
        DrawMesh(camera, skyMesh, Matrix4(), own ? *own : *sky, 0);
    }
    RunPasses(camera, PassPoint::AfterSky);
    if (camera.depthTexture && light.samples) Gl::BindTexture(14, GL_TEXTURE_2D, light.depthTexture.value);
    Submit(clear, DrawKind::Color);
    RunPasses(camera, PassPoint::AfterSeeThrough);
    camera.extras.clear();

    if (ends) {
        Resolve(light, true, false);
        Develop(camera, light, target);
        if (camera.postProcessing) camera.ApplyEffects(target);
        RunPasses(camera, PassPoint::AfterEffects);
    }
    Camera::AfterRender(camera);
}

// --- Submitting

void SceneDrawer::SendInstances(const std::vector<Entry>& entries) {
    instances.resize(entries.size());
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const Item& item = items[entries[i].item];
        const Matrix4 moved = item.instance ? *item.place * item.instance->place : Matrix4();
        const float* m = item.instance ? moved.m : item.place->m;
        instances[i] = {{{m[0], m[4], m[8], m[12]}, {m[1], m[5], m[9], m[13]}, {m[2], m[6], m[10], m[14]}},
                        item.instance ? item.instance->tint : Vector4{1, 1, 1, 0}};
    }
    glBindBuffer(GL_ARRAY_BUFFER, instanceBuffer.value);
    glBufferData(GL_ARRAY_BUFFER, instances.size() * sizeof(Instance), instances.data(), GL_STREAM_DRAW);
}

void SceneDrawer::Submit(std::vector<Entry>& entries, DrawKind kind, const Material* instead) {
    if (entries.empty()) return;
    SendInstances(entries);
    const auto alone = [](const Item& item) {  // cannot share a draw with others
        if (item.overrides && !item.overrides->IsEmpty()) return true;
        return item.renderer && (item.renderer->Lightmap() >= 0 || item.renderer->IsSpecial());
    };
    for (std::size_t first = 0; first < entries.size();) {
        const Item& item = items[entries[first].item];
        std::size_t end = first + 1;
        if (!alone(item)) {
            for (; end < entries.size(); ++end) {
                const Item& next = items[entries[end].item];
                if (next.mesh != item.mesh || next.subMesh != item.subMesh ||
                    next.material != item.material || alone(next) ||
                    (next.renderer && item.renderer &&
                     next.renderer->ReceivesShadows() != item.renderer->ReceivesShadows()))
                    break;
            }
        }
        DrawBatch(item, first, end - first, kind, instead ? *instead : *item.material);
        first = end;
    }
}

void SceneDrawer::Fill(const Shader::Program& program, const Material& material, const Properties* overrides,
                       bool light) {
    const Properties& own = material.Values();
    const Properties& defaults = material.Shader()->Defaults();
    for (const Shader::Program::Slot& slot : program.slots) {
        const Properties::Entry* entry = overrides ? overrides->Find(slot.property) : nullptr;
        if (!entry) entry = own.Find(slot.property);
        if (!entry) entry = globals.Find(slot.property);
        if (!entry) entry = defaults.Find(slot.property);
        if (slot.isScaleOffset) {
            const Vector4 whole = {1, 1, 0, 0};
            glUniform4fv(slot.location, 1, entry ? &entry->values[0].x : &whole.x);
            continue;
        }
        if (!entry) continue;
        switch (slot.kind) {
            case Properties::Kind::Texture: {
                const Texture* texture = entry->texture.get();
                // A texture of another shape cannot stand here.
                if (!texture || Texture::OnCard::Target(texture->Shape()) != slot.target) {
                    if (slot.target != GL_TEXTURE_2D) {
                        Gl::BindTexture(slot.unit, slot.target, 0);
                        break;
                    }
                    texture = Texture::White().get();
                }
                const GLuint name = texture->Card().Name(*texture);
                Gl::BindTexture(slot.unit, slot.target, name);
                break;
            }
            case Properties::Kind::Float:
                glUniform1f(slot.location, entry->values[0].x);
                break;
            case Properties::Kind::Int:
                glUniform1i(slot.location, static_cast<int>(entry->values[0].x));
                break;
            case Properties::Kind::Matrix:
                if (entry->values.size() == 4)
                    glUniformMatrix4fv(slot.location, 1, false, &entry->values[0].x);
                break;
            case Properties::Kind::Color: {
                const Vector4& c = entry->values[0];
                const Vector4 linear = light ? ToLight({c.x, c.y, c.z, c.w}, 1, c.w) : c;
                glUniform4fv(slot.location, 1, &linear.x);
                break;
            }
            case Properties::Kind::Vector:
                glUniform4fv(slot.location, std::min<int>(slot.count, static_cast<int>(entry->values.size())),
                             &entry->values[0].x);
                break;
        }
    }
}

void SceneDrawer::BindJoints(const SkinnedMeshRenderer& renderer) {
    static std::vector<Matrix4>& places = *new std::vector<Matrix4>;
    const std::span<const Matrix4> rest = renderer.SharedMesh()->RestPoses();
    places.assign(SkinnedMeshRenderer::kMostJoints, renderer.GetObject().LocalToWorld());
    for (std::size_t i = 0; i < renderer.joints.size() && i < places.size(); ++i) {
        if (const SceneObject* joint = renderer.joints[i].Get())
            places[i] = i < rest.size() ? joint->LocalToWorld() * rest[i] : joint->LocalToWorld();
    }
    glBindBufferBase(GL_UNIFORM_BUFFER, 1, jointBuffer.value);
    glBufferData(GL_UNIFORM_BUFFER, places.size() * sizeof(Matrix4), places.data(), GL_STREAM_DRAW);
}

void SceneDrawer::DrawBatch(const Item& item, std::size_t first, std::size_t count, DrawKind kind,
                            const Material& wanted) {
    const Mesh& mesh = *item.mesh;
    const auto* meshRenderer = item.renderer && item.renderer->IsSpecial()
                                   ? dynamic_cast<const MeshRenderer*>(item.renderer)
                                   : nullptr;
    const auto* skinned = dynamic_cast<const SkinnedMeshRenderer*>(meshRenderer);
    if (skinned && mesh.VertexJoints().empty() && mesh.IsReadable()) skinned = nullptr;

    const Material* material = &wanted;
    KeywordSet on = keywords | material->Keywords();
    const auto& lightmaps = Environment::Get().lightmaps;
    const int lightmap = item.renderer ? item.renderer->Lightmap() : -1;
    const Texture* storedLight =
        lightmap >= 0 && lightmap < static_cast<int>(lightmaps.size()) ? lightmaps[lightmap].get() : nullptr;
    static const KeywordSet kLightmap = KeywordBit("_LIGHTMAP");
    if (storedLight) on |= kLightmap;
    // Programs without what is not needed: a processor that draws would work through all of it.
    static const KeywordSet kLamps = KeywordBit("_LAMPS"), kTextured = KeywordBit("_TEXTURED");
    static const PropertyName kBaseMap("_BaseMap");
    if (frame.air.w > 0) on |= kLamps;
    if (material->Values().Has(kBaseMap) || (item.overrides && item.overrides->Has(kBaseMap))) on |= kTextured;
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
        static const PropertyName kFogMips("_CustomFogMipsCount");
        glUniform1f(program->fogMips, globals.GetFloat(kFogMips));
    }

    Gl::Drawing drawing = code.drawing;
    if (code.depthProperty >= 0)
        drawing.depthTest =
            static_cast<std::uint8_t>(material->GetNumber(code.depthProperty, drawing.depthTest));
    if (code.cullProperty >= 0)
        drawing.cull = static_cast<std::uint8_t>(material->GetNumber(code.cullProperty, drawing.cull));
    if (kind == DrawKind::Depth) {
        drawing = {.cull = drawing.cull, .colorWrite = false, .offset = 3.5f};
    } else if (program->receives >= 0) {
        glUniform1f(program->receives, !item.renderer || item.renderer->ReceivesShadows() ? 1.0f : 0.0f);
        if (storedLight) {
            const Vector4 place = item.renderer->LightmapScaleOffset();
            glUniform4fv(program->lightmapPlace, 1, &place.x);
            Gl::BindTexture(13, GL_TEXTURE_2D, storedLight->Card().Name(*storedLight));
        }
    }
    Gl::Set(drawing);

    mesh.Card().Bind(mesh, meshRenderer ? meshRenderer->ExtraVertices().get() : nullptr);
    if (skinned) {
        BindJoints(*skinned);
    } else {
        glBindBuffer(GL_ARRAY_BUFFER, instanceBuffer.value);
        for (GLuint row = 0; row < 3; ++row) {
            const GLuint place = Streams::kJoints + row;
            glEnableVertexAttribArray(place);
            glVertexAttribPointer(
                place, 4, GL_FLOAT, false, sizeof(Instance),
                reinterpret_cast<const void*>(first * sizeof(Instance) + row * sizeof(Vector4)));
            glVertexAttribDivisor(place, 1);
        }
    }
    const Mesh::OnCard::SubMesh& part = mesh.Card().subMeshes[item.subMesh];
    const GLsizei indices = static_cast<GLsizei>(std::min<std::size_t>(part.count, mesh.DrawnCount()));
    if (indices == 0) return;
    constexpr GLuint kTint = Streams::kUv0 + 7;
    if (code.tint) {
        glEnableVertexAttribArray(kTint);
        glVertexAttribPointer(
            kTint, 4, GL_FLOAT, false, sizeof(Instance),
            reinterpret_cast<const void*>(first * sizeof(Instance) + offsetof(Instance, tint)));
        glVertexAttribDivisor(kTint, 1);
    }
    glDrawElementsInstanced(part.topology, indices, mesh.Card().indexType,
                            reinterpret_cast<const void*>(part.firstByte), static_cast<GLsizei>(count));
    if (code.tint) glDisableVertexAttribArray(kTint);
    ++statistics.drawCalls;
    statistics.triangles += indices / 3 * static_cast<int>(count);
}

void SceneDrawer::DrawMesh(Camera&, const Mesh& mesh, const Matrix4& place, const Material& material,
                           int subMesh) {
    const Item item = {&mesh, &material, &place, nullptr, nullptr, subMesh};
    // Behind the items that wait for their turn, whose numbers stay good.
    items.push_back(item);
    static std::vector<Entry>& one = *new std::vector<Entry>;
    one.assign(1, {0, static_cast<std::uint32_t>(items.size() - 1)});
    Submit(one, DrawKind::Color);
    items.pop_back();
}

void SceneDrawer::DrawRenderers(Camera&, std::uint32_t layerMask, const Material& material) {
    static std::vector<Entry>& chosen = *new std::vector<Entry>;
    chosen.clear();
    for (const auto* list : {&solid, &clear}) {
        for (const Entry& entry : *list) {
            const Renderer* renderer = items[entry.item].renderer;
            if (renderer && layerMask >> renderer->GetObject().Layer() & 1) chosen.push_back(entry);
        }
    }
    Submit(chosen, DrawKind::Color, &material);
}

void SceneDrawer::RunPasses(Camera& camera, PassPoint point) {
    for (std::size_t i = 0; i < passes.size(); ++i) {
        if (passes[i]->Point() != point) continue;
        PassContext context(camera);
        passes[i]->Execute(context);
    }
}

// --- Effects

void SceneDrawer::DrawPicture(const Material& material, const Texture* from, GLuint fromName) {
    const Shader::Code& code = material.Shader()->GetCode();
    Shader::Program* program = material.Shader()->GetCode().Get(*material.Shader(), DrawKind::Picture,
                                                                keywords | material.Keywords(), false);
    if (!program) return;
    Gl::UseProgram(program->name.value);
    Fill(*program, material, nullptr, false);
    if (from) fromName = from->Card().Name(*from);
    if (fromName) Gl::BindTexture(0, GL_TEXTURE_2D, fromName);  // "_MainTex" comes first
    Gl::Set({.blend = code.drawing.blend, .depthTest = 0, .cull = 0, .depthWrite = false});
    Gl::BindVertexArray(emptyArray.value);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    ++statistics.drawCalls;
}

void SceneDrawer::DrawContactShadows(const Camera& camera, LightBuffers& light) {
    static const PropertyName kSize("_Size"), kLens("_Lens"), kStrength("_Strength");
    const int width = std::max(1, light.width / 2), height = std::max(1, light.height / 2);
    const auto shade = RenderTarget::Temporary(width, height, PixelFormat::Opacity);
    const Matrix4 projection = camera.Projection();
    contact->SetVector(kSize, {float(width), float(height), 0, 0});
    contact->SetVector(kLens, {1 / projection.m[0], 1 / projection.m[5], camera.nearClip, camera.farClip});
    Gl::BindFramebuffer(shade->Card().Framebuffer(*shade), width, height);
    Gl::BindTexture(14, GL_TEXTURE_2D, light.depthTexture.value);
    DrawPicture(*contact);
    Gl::BindTexture(14, GL_TEXTURE_2D, 0);

    contactApply->SetVector(kSize, {float(width), float(height), 0, 0});
    contactApply->SetFloat(kStrength, Environment::Get().contactShadows);
    Gl::BindFramebuffer((light.samples ? light.light : light.resolved).value, light.width, light.height);
    DrawPicture(*contactApply, shade.get());
}

void SceneDrawer::Develop(const Camera& camera, LightBuffers& light, RenderTarget& target) {
    static const PropertyName kSize("_Size"), kLens("_Lens"), kThreshold("_Threshold"), kBloom("_Bloom"),
        kShadowTint("_ShadowTint"), kLightTint("_LightTint"), kGrade("_Grade");
    const Environment& look = Environment::Get();
    const bool effects = camera.postProcessing;
    std::shared_ptr<RenderTarget> steps[4];
    const bool bloom = effects && look.bloom > 0 && qualityLevel >= 1;
    if (bloom) {
        int width = light.width, height = light.height;
        for (int i = 0; i < 4; ++i) {
            const int shrink = i == 0 ? 4 : 2;
            width = std::max(1, width / shrink), height = std::max(1, height / shrink);
            steps[i] = RenderTarget::Temporary(width, height, PixelFormat::Light);
            const Material& step = i == 0 ? *bloomStart : *blur;
            Material& values = i == 0 ? *bloomStart : *blur;
            values.SetVector(kSize, {i == 0 ? float(light.width) : float(width * 2),
                                     i == 0 ? float(light.height) : float(height * 2), 0, 0});
            if (i == 0) values.SetFloat(kThreshold, look.bloomThreshold / std::max(0.01f, look.exposure));
            Gl::BindFramebuffer(steps[i]->Card().Framebuffer(*steps[i]), width, height);
            DrawPicture(step, i ? steps[i - 1].get() : nullptr, i ? 0 : light.lightTexture.value);
        }
        for (int i = 2; i >= 0; --i) {
            blurAdd->SetVector(kSize, {float(steps[i + 1]->Width()), float(steps[i + 1]->Height()), 0, 0});
            Gl::BindFramebuffer(steps[i]->Card().Framebuffer(*steps[i]), steps[i]->Width(),
                                steps[i]->Height());
            DrawPicture(*blurAdd, steps[i + 1].get());
        }
    }
    develop->SetTexture(kBloom, bloom ? steps[0] : nullptr);
    develop->SetVector(kLens, {bloom ? look.bloom : 0, effects ? look.vignette : 0, 0, 0});
    develop->SetColor(kShadowTint, effects ? look.shadowTint : Color::White());
    develop->SetColor(kLightTint, effects ? look.lightTint : Color::White());
    develop->SetVector(kGrade,
                       {look.exposure, effects ? look.contrast : 0, effects ? look.saturation : 1, 0});
    const bool smooths = effects && SmoothsAfterwards() && qualityLevel > 0;
    const auto bindTarget = [&] {
        Gl::BindFramebuffer(target.Card().Framebuffer(target), target.Width(), target.Height());
        Gl::Viewport(static_cast<int>(std::round(camera.viewport.x * target.Width())),
                     static_cast<int>(std::round(camera.viewport.y * target.Height())), light.width,
                     light.height);
    };
    if (smooths) {
        const auto rough = RenderTarget::Temporary(light.width, light.height);
        Gl::BindFramebuffer(rough->Card().Framebuffer(*rough), light.width, light.height);
        develop->SetKeyword("_BRIGHTNESS", true);
        DrawPicture(*develop, nullptr, light.lightTexture.value);
        develop->SetKeyword("_BRIGHTNESS", false);
        smooth->SetVector(kSize, {float(light.width), float(light.height), 0, 0});
        bindTarget();
        DrawPicture(*smooth, rough.get());
    } else {
        bindTarget();
        DrawPicture(*develop, nullptr, light.lightTexture.value);
    }
    develop->SetTexture(kBloom, nullptr);
}

}  // namespace engine
