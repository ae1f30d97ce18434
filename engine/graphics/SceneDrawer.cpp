/*
 * Draws the scene from the running cameras. DrawFrame sorts them and calls DrawCamera, which
 * chooses LOD levels, draws shadows and has Collect fill `items` and two sorted arrays of keys
 * that index into it; DrawQueues then submits opaque things, sky and transparent things. Passes
 * and callbacks run in between and can reuse the same lists through DrawMesh and DrawRenderers, so
 * the items and what they point to must stay valid until the queues are drawn. Collect marks what
 * it saw, and EndFrame turns changes of that into OnVisible and OnInvisible.
 */
#include "engine/graphics/SceneDrawer.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <tuple>

#include "engine/graphics/Environment.h"
#include "engine/graphics/RenderList.h"

namespace engine {
namespace {

// The first camera of a stack clears even with CameraClear::Nothing, since the buffers may still
// hold another picture; it leaves out the colour only if the sky will cover it. A later one clears
// depth and stencil at most, so its image lands on top.
void Clear(const Camera& camera, bool isFirst) {
    if (camera.clear == CameraClear::Nothing && !isFirst) return;
    Gl::Set({});
    const Vector4 color = SrgbToLinear(camera.background, 1, camera.background.a);
    const bool clearsColor = isFirst && camera.clear != CameraClear::Sky;
    if (clearsColor) Enqueue(glClearColor, color.x, color.y, color.z, color.w);
    Enqueue(glClear, GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT | (clearsColor ? GL_COLOR_BUFFER_BIT : 0));
}

}  // namespace

SceneDrawer& SceneDrawer::Get() {
    static SceneDrawer& drawer = *new SceneDrawer;
    return drawer;
}

SceneDrawer::SceneDrawer() {
    // One triangle that covers the whole square from -1 to 1: its long edge, x + y = 2, just
    // touches the corner (1, 1).
    skyMesh.SetVertices(std::vector<Vector3>{{-1, -1, 0}, {-1, 3, 0}, {3, -1, 0}});
    skyMesh.SetIndices(std::vector<std::uint32_t>{0, 1, 2});
}

void SceneDrawer::Free() {
    qualityLevel = kDefaultQuality;
    passes.clear();
    batches.globals.Clear();
    batches.keywords = 0;
    buffers.Clear();
    shadows.Free();
    batches.Free();
}

void SceneDrawer::BeginFrame() {
    ++frameNumber;
    batches.Begin();
    // Prepare must not enable or disable renderers, as that would invalidate this loop's
    // iterators.
    for (Renderer* renderer : RenderList::Get().renderers)
        renderer->Prepare();
}

void SceneDrawer::DrawFrame(RenderTarget& screen) {
    BeginFrame();
    isWindowCovered = false;
    Camera::BeginFrame();
    std::vector<Camera*>& cameras = RenderList::Get().cameras;
    // Cameras that render to textures come first, since others may sample those; grouped by target.
    std::sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) {
        const auto order = [](const Camera* camera) {
            // No target counts as the highest slot, so the window's cameras come last. The
            // camera's own slot breaks ties in depth, which keeps the order the same from frame to
            // frame.
            return std::tuple(camera->target ? camera->target->Id().slot : ~0u, camera->depth,
                              camera->Id().slot);
        };
        return order(a) < order(b);
    });
    // Callbacks may switch cameras on and off.
    static std::vector<Handle<Camera>>& order = *new std::vector<Handle<Camera>>;
    order.assign(cameras.begin(), cameras.end());
    // Take a camera with Sky, followed by one with Depth and the same target and viewport: the
    // first is drawn as (first, not last), the second as (not first, last), so both share one
    // colour clear and one tone mapping.
    const auto isStacked = [&](std::size_t i) {  // draws on top of the one before
        return i > 0 && i < order.size() && order[i] && order[i - 1] &&
               (order[i]->clear == CameraClear::Depth || order[i]->clear == CameraClear::Nothing) &&
               order[i]->target == order[i - 1]->target && order[i]->viewport == order[i - 1]->viewport;
    };
    for (std::size_t i = 0; i < order.size(); ++i) {
        Camera* camera = order[i].Get();
        if (!camera || !camera->IsRunning()) continue;
        if (isWindowCovered && !camera->target) {
            // DrawCamera would have cleared these; left alone, they would pile up while the window
            // is covered.
            camera->queuedMeshes.clear();
            continue;
        }
        RenderTarget& target = camera->target ? *camera->target : screen;
        DrawCamera(*camera, target, !isStacked(i), !isStacked(i + 1));
    }
    order.clear();
    EndFrame();
}

// There is no EndFrame here: what this camera sees stays marked as seen until the next DrawFrame
// ends, and counts as visible then.
void SceneDrawer::DrawNow(Camera& camera) {
    if (!camera.target) return;
    BeginFrame();
    DrawCamera(camera, *camera.target, true, true);
}

void SceneDrawer::EndFrame() {
    // By index: hooks may add and remove renderers.
    std::vector<Renderer*>& renderers = RenderList::Get().renderers;
    for (std::size_t i = 0; i < renderers.size(); ++i) {
        Renderer& renderer = *renderers[i];
        // What is covered for a while goes on as before, so that the scene is complete when it shows again.
        if (isWindowCovered && renderer.visible) renderer.seen = true;
        // No change, so no hook runs: a renderer seen in frames 5 to 7 gets OnVisible after 5 and
        // OnInvisible after 8.
        if (renderer.visible == renderer.seen) {
            renderer.seen = false;
            continue;
        }
        // Both flags are settled before the hooks run, since those may ask IsVisible or disable
        // the renderer.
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

void SceneDrawer::DrawCamera(Camera& camera, RenderTarget& target, bool isFirst, bool isLast) {
    const Quality quality = Quality::Of(qualityLevel);
    // Only the window is scaled: at level 0, a viewport of 1920 x 1080 is drawn at 1440 x 810.
    const float resolution = camera.target ? 1 : quality.resolution;
    const int width = RoundToInt(camera.viewport.width * target.Width() * resolution);
    const int height = RoundToInt(camera.viewport.height * target.Height() * resolution);
    if (width < 1 || height < 1) return;
    Camera::BeforeCull(camera);
    Camera::BeforeCamera(camera);
    // Chosen anew for each camera, as they share the flag that Collect reads, and after
    // BeforeCull, so that a callback may still move the camera.
    for (LodGroup* group : RenderList::Get().lodGroups)
        group->Choose(camera, quality.lodBias);
    static const Keyword kSimpleLighting("_SIMPLE_LIGHTING");
    kSimpleLighting.SetIn(batches.keywords, qualityLevel == 0);
    batches.bakedLighting = BakedLighting::Current();
    FrameUniforms frame = FrameOf(camera, {float(width), float(height)});
    shadows.Draw(camera, quality, frame, batches);
    Collect(camera, Frustum(frame.viewProjection));
    Camera::BeforeRender(camera);

    const bool isTransparent = camera.clear == CameraClear::Color && camera.background.a < 1;
    HdrBuffers& hdr = buffers.Get(width, height, quality.samples, isTransparent, frameNumber);
    hdr.Bind();
    Clear(camera, isFirst);
    batches.UploadFrame(frame);
    shadows.Bind();
    static const PropertyName kFogCube("_CustomFogCubemap");
    const std::shared_ptr<Texture> fogCube = batches.globals.GetTexture(kFogCube);
    if (fogCube && fogCube->Shape() == TextureShape::Cube) Gl::BindTexture(Gl::kFogUnit, *fogCube);

    DrawQueues(camera, quality, hdr, isFirst);
    camera.queuedMeshes.clear();

    // Effects and AfterEffects passes run once for a stack, with its last camera.
    if (isLast) {
        effects.ToneMap(camera, quality, hdr, target);
        if (camera.postProcessing) camera.ApplyEffects(target);
        RunPasses(camera, PassPoint::AfterEffects);
    }
    Camera::AfterRender(camera);
}

void SceneDrawer::DrawQueues(Camera& camera, const Quality& quality, HdrBuffers& hdr, bool isFirst) {
    // Passes may draw elsewhere, so the buffers are bound again after them.
    RunPasses(camera, PassPoint::BeforeOpaque);
    hdr.Bind();
    batches.Submit(items, opaque, DrawKind::Color);
    RunPasses(camera, PassPoint::AfterOpaque);
    const bool hasSsao =
        camera.postProcessing && quality.ssao && Environment::Get().ssao > 0 && !hdr.hasAlpha;
    // Apart from what passes drew, the depth holds only opaque things at this point. 0 means that
    // neither SSAO nor the camera needs it.
    const GLuint depth = hasSsao || camera.depthTexture ? hdr.ReadableDepth() : 0;
    if (hasSsao) effects.DrawSsao(camera, hdr, depth);
    hdr.Bind();
    // Matches Clear, which left the colour alone because the sky will fill it.
    if (camera.clear == CameraClear::Sky && isFirst) {
        const std::shared_ptr<Material>& own = Environment::Get().skyMaterial;
        DrawMesh(skyMesh, Matrix4(), own ? *own : sky, 0);
    }
    RunPasses(camera, PassPoint::AfterSky);
    hdr.Bind();
    if (depth) Gl::BindTexture(Gl::kDepthUnit, GL_TEXTURE_2D, depth);
    batches.Submit(items, transparent, DrawKind::Color);
    RunPasses(camera, PassPoint::AfterTransparent);
}

void SceneDrawer::Add(const DrawItem& item, float distance) {
    const Material& material = *item.material;
    const std::uint64_t queue = static_cast<std::uint64_t>(std::clamp(material.Queue(), 0, 4095));
    const std::uint32_t number = static_cast<std::uint32_t>(items.size());
    items.push_back(item);
    if (queue < Shader::kFirstBlendedQueue) {
        // Same program, then same material, then same mesh: the cheapest order.
        const std::uint64_t shader = material.Shader()->Id().slot & 0x3FFF,
                            own = material.Id().slot & 0x3FFFF,
                            mesh = (item.mesh->Id().slot * 4 + static_cast<std::uint32_t>(item.subMesh)) &
                                   0xFFFFF;
        // From the top: 12 bits of queue, 14 of shader, 18 of material and 20 of mesh. Slots too
        // large for their field wrap (16385 counts as shader 1), which only makes the grouping
        // worse. Mesh slot 5 with sub-mesh 2 gives 5 * 4 + 2 = 22.
        opaque.push_back({queue << 52 | shader << 38 | own << 20 | mesh, number});
    } else {
        const int layer = item.renderer ? item.renderer->SortingLayer() : 0;
        const int order = item.renderer ? item.renderer->SortingOrder() : 0;
        // Positive floats sort like their bits; far ones come first.
        std::uint32_t bits;
        // Things behind the eye count as 0, since the bits of negative floats would sort the wrong
        // way round.
        const float depth = std::max(distance, 0.0f);
        std::memcpy(&bits, &depth, sizeof(bits));
        // 12 bits of queue, 8 of layer, 16 of order and 28 of distance. Order -1 becomes 32767 and
        // sorts before 0, which is 32768. Distance 2 has the bits 0x40000000 and gives 0xBFFFFFF,
        // less than the 0xC07FFFF of distance 1, so it is drawn first.
        transparent.push_back({queue << 52 | static_cast<std::uint64_t>(std::clamp(layer, 0, 255)) << 44 |
                                   static_cast<std::uint64_t>(std::clamp(order + 32768, 0, 65535)) << 28 |
                                   (~bits >> 4 & 0xFFFFFFF),
                               number});
    }
}

void SceneDrawer::Collect(Camera& camera, const Frustum& frustum) {
    items.clear();
    opaque.clear();
    transparent.clear();
    const Vector3 eye = camera.GetObject().Position(), forward = camera.GetObject().Forward();
    for (Renderer* renderer : RenderList::Get().renderers) {
        if (renderer->IsHiddenByLod() || !(camera.layerMask >> renderer->GetObject().Layer() & 1)) continue;
        const Mesh* mesh = renderer->RenderedMesh();
        if (!mesh || mesh->VertexCount() == 0) continue;
        const Bounds& box = renderer->WorldBounds();
        if (!frustum.Intersects(box)) continue;
        renderer->seen = true;
        ++batches.statistics.renderers;
        const float distance = Dot(box.center - eye, forward);
        const Matrix4* transform = renderer->WorldTransform();
        const Properties* overrides = renderer->Overrides().IsEmpty() ? nullptr : &renderer->Overrides();
        const int subMeshes = mesh->SubMeshCount(),
                  count = static_cast<int>(renderer->SharedMaterials().size());
        const std::span<const Renderer::Instance> instances = renderer->Instances();
        // Two sub-meshes with three materials give sub-meshes 0, 1, 1. With one material, the
        // second sub-mesh gets Material::Missing, as does an empty slot.
        for (int i = 0; i < std::max(subMeshes, count); ++i) {
            // A renderer without materials shows its vertex colours.
            const Material* material = i < count ? renderer->SharedMaterials()[i].get()
                                       : count   ? nullptr
                                                 : &plain;
            DrawItem item = {mesh,      material ? material : Material::Missing().get(),
                             transform, renderer,
                             overrides, std::min(i, subMeshes - 1)};
            if (instances.empty()) Add(item, distance);
            // The instances share their renderer's distance, so they sort in the order of the
            // span. Items point into it, so it must outlive the drawing of the queues.
            for (const Renderer::Instance& instance : instances) {
                item.instance = &instance;
                Add(item, distance);
            }
        }
    }
    // These are neither culled nor tested against the layer mask; without a renderer they sort as
    // layer 0, order 0.
    for (const Camera::QueuedMesh& queued : camera.queuedMeshes) {
        const Vector3 center = queued.transform.Point(queued.mesh->GetBounds().center);
        Add({queued.mesh.get(), queued.material.get(), &queued.transform, nullptr, queued.overrides.get(),
             queued.subMesh},
            Dot(center - eye, forward));
    }
    // std::sort is not stable; the item number keeps equal keys in the order of collection, so
    // that overlapping transparent things don't flicker.
    const auto byKey = [](const DrawOrder& a, const DrawOrder& b) {
        return a.key != b.key ? a.key < b.key : a.item < b.item;
    };
    std::sort(opaque.begin(), opaque.end(), byKey);
    std::sort(transparent.begin(), transparent.end(), byKey);
}

void SceneDrawer::DrawMesh(const Mesh& mesh, const Matrix4& transform, const Material& material,
                           int subMesh) {
    const DrawItem item = {&mesh, &material, &transform, nullptr, nullptr, subMesh};
    // Appended, so that the indices of the queued items stay valid.
    items.push_back(item);
    static std::vector<DrawOrder>& one = *new std::vector<DrawOrder>;
    one.assign(1, {0, static_cast<std::uint32_t>(items.size() - 1)});
    batches.Submit(items, one, DrawKind::Color);
    items.pop_back();
}

// Draws again what Collect found for the current camera, so it makes sense only while that camera
// is drawn. The sorted order is kept, opaque before transparent; queued meshes have no renderer
// and are left out.
void SceneDrawer::DrawRenderers(std::uint32_t layerMask, const Material& material) {
    static std::vector<DrawOrder>& chosen = *new std::vector<DrawOrder>;
    chosen.clear();
    for (const auto* list : {&opaque, &transparent}) {
        for (const DrawOrder& entry : *list) {
            const Renderer* renderer = items[entry.item].renderer;
            if (renderer && layerMask >> renderer->GetObject().Layer() & 1) chosen.push_back(entry);
        }
    }
    batches.Submit(items, chosen, DrawKind::Color, &material);
}

void SceneDrawer::RunPasses(Camera& camera, PassPoint point) {
    // By index, so that a pass may add others; one added for the same point still runs in this
    // round.
    for (std::size_t i = 0; i < passes.size(); ++i) {
        if (passes[i]->Point() != point) continue;
        PassContext context(camera);
        passes[i]->Execute(context);
    }
}

}  // namespace engine
