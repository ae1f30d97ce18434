/*
 * Renders the depth of the shadow casters as seen from the sun into one atlas texture, and works
 * out the transforms with which the shaders look it up. Draw settles whether there are shadows,
 * has Make provide the texture and splits the view by distance. For each cascade it fits a sphere
 * with BoundingSphere, lets Collect fill and sort the caster lists, and submits them to that
 * cascade's square. One rotation into the sun's space serves the whole atlas, so cascades differ
 * just in scale and offset. The frame's sun direction must be set before Draw.
 */
#include "engine/graphics/ShadowMap.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Environment.h"
#include "engine/graphics/RenderList.h"

namespace engine {
namespace {

// Scales first, then moves. Matrices are column-major, so the translation sits in 12 to 14. The
// other entries must already be those of an identity matrix.
Matrix4 ScaleAndTranslate(float x, float y, float z, float moveX, float moveY, float moveZ) {
    Matrix4 m;
    m.m[0] = x, m.m[5] = y, m.m[10] = z;
    m.m[12] = moveX, m.m[13] = moveY, m.m[14] = moveZ;
    return m;
}

struct SliceSphere {
    float center, radius;  // the centre as a distance along the view axis
};

/// The smallest sphere around the part of the view frustum between two distances.
SliceSphere BoundingSphere(const Camera& camera, float start, float end) {
    const Matrix4 projection = camera.Projection();
    // Presumes a frustum that is symmetric about the view axis.
    const float halfWidth = 1 / projection.m[0], halfHeight = 1 / projection.m[5];
    const float diagonal =
        halfWidth * halfWidth + halfHeight * halfHeight;  // squared; at distance 1 in perspective
    const auto squared = [](float value) { return value * value; };
    if (camera.orthographic) return {(start + end) / 2, std::sqrt(diagonal + squared((end - start) / 2))};
    // Here the near and far corners are equally distant. With diagonal 0.5, start 1 and end 10 the
    // centre is 5.5 * 1.5 = 8.25, and both corners give a squared radius of 53.06. With diagonal 1
    // it would be 11; past the end the sphere would only grow, so the centre stays at 10.
    const float center = std::min((start + end) / 2 * (1 + diagonal), end);
    return {center, std::sqrt(std::max(squared(end - center) + end * end * diagonal,
                                       squared(center - start) + start * start * diagonal))};
}

}  // namespace

void ShadowMap::Free() {
    texture.Delete(glDeleteTextures);
    framebuffer.Delete(glDeleteFramebuffers);
}

// Immutable storage can't be resized, so a change of size or count makes a new texture. Three
// cascades of 1024 need 3072 by 1024 texels.
void ShadowMap::Make(int newSize, int newCascades) {
    if (texture && size == newSize && cascades == newCascades) return;
    Free();
    size = newSize, cascades = newCascades;
    const GLuint made = texture.Generate(glGenTextures);
    Enqueue(glActiveTexture, GL_TEXTURE0);
    Enqueue(glBindTexture, GL_TEXTURE_2D, made);
    Enqueue(glTexStorage2D, GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, size * cascades, size);
    // Lets sampler2DShadow return the outcome of the comparison, 1 where the point is no farther
    // from the sun than the stored depth. Linear filtering then blends outcomes, not depths.
    Enqueue(glTexParameteri, GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    Enqueue(glTexParameteri, GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    for (const GLenum what : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        Enqueue(glTexParameteri, GL_TEXTURE_2D, what, GL_LINEAR);
    for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        Enqueue(glTexParameteri, GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    Enqueue(glBindFramebuffer, GL_FRAMEBUFFER, framebuffer.Generate(glGenFramebuffers));
    Enqueue(glFramebufferTexture2D, GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, made, 0);
    // The binds above went past Gl's own functions, so what it remembers as bound is out of date.
    Gl::InvalidateCache();
}

void ShadowMap::Draw(const Camera& camera, const Quality& quality, FrameUniforms& frame,
                     BatchDrawer& drawer) {
    const float distance = std::min(Environment::Get().shadowDistance * quality.shadowRange, camera.farClip);
    if (quality.cascades == 0) Free();  // the level may have been lowered
    // A strength of 0 in sunDirection.w makes SunShadow in the shader return 1, so a map that was
    // not drawn has no effect.
    if (frame.sunDirection.w == 0 || quality.cascades == 0 || distance <= 0) {
        frame.sunDirection.w = 0;
        return;
    }
    Make(quality.shadowSize, quality.cascades);

    // Stable cascades: each is fitted to a bounding sphere, so that its size never changes, and snapped to
    // whole texels, so that shadow edges don't shimmer while the camera turns.
    const Vector3 toSun = {frame.sunDirection.x, frame.sunDirection.y, frame.sunDirection.z};
    // The up vector must not be parallel to the view direction, so a sun within about 8 degrees of
    // the vertical uses another one. Depth in this space grows away from the sun.
    const Quaternion rotation = Inverse(
        Quaternion::LookRotation(-toSun, std::abs(toSun.y) > 0.99f ? Vector3::Forward() : Vector3::Up()));
    const Matrix4 toLight = Matrix4::Compose({}, rotation, Vector3::One());
    const SceneObject& eye = camera.GetObject();
    float ends[FrameUniforms::kCascades];
    Gl::BindFramebuffer(framebuffer.value, size * cascades, size);
    // Comes before the clear, which obeys the depth write mask. The viewport doesn't limit a
    // clear, so one is enough for the whole atlas.
    Gl::Set({.cull = 0, .colorWrite = false});
    Enqueue(glClear, GL_DEPTH_BUFFER_BIT);

    // A copy, because the casters need the sun's matrix while the caller's frame must keep the
    // camera's.
    FrameUniforms map = frame;
    float start = camera.nearClip;
    for (int i = 0; i < FrameUniforms::kCascades; ++i) {
        // The shader always chooses among three, so unused cascades repeat the last one. Zero
        // cascades returned above, so i - 1 exists.
        if (i >= cascades) {
            ends[i] = distance;
            frame.shadowScales[i] = frame.shadowScales[i - 1];
            frame.shadowOffsets[i] = frame.shadowOffsets[i - 1];
            continue;
        }
        const float part = float(i + 1) / cascades;
        // The power makes near slices short, where the eye is close to the shadows: three cascades
        // over 100 units end at about 8.9, 41 and 100.
        const float end = ends[i] = distance * std::pow(part, 2.2f);
        const auto [center, radius] = BoundingSphere(camera, start, end);
        const float texel = 2 * radius / size;
        Vector3 origin = toLight.Point(eye.Position() + eye.Forward() * center);
        // With a texel of 0.02, an x of 1.234 becomes 1.22. Depth needs no snapping.
        origin = {std::floor(origin.x / texel) * texel, std::floor(origin.y / texel) * texel, origin.z};
        const float behind = radius + 150;  // casters between the slice and the sun count too
        const Matrix4 view =
            ScaleAndTranslate(1 / radius, 1 / radius, 2 / (behind + radius), -origin.x / radius,
                              -origin.y / radius, -1 - 2 * (origin.z - behind) / (behind + radius)) *
            toLight;
        map.viewProjection = view;
        const Frustum frustum(view);

        Collect(camera, frustum, texel);
        Gl::Viewport(i * size, 0, size, size);
        drawer.UploadFrame(map);
        drawer.Submit(items, casters, DrawKind::Depth);

        // From -1..1 to this square of the map
        const float depth = behind + radius;
        // Must agree with the view matrix and viewport above. For the middle of three cascades and
        // radius 10, the sphere's centre lands at x = 0.5 and its right edge at 0.5 + 10 / 60 =
        // 0.667, where that square ends.
        frame.shadowScales[i] = {0.5f / (cascades * radius), 0.5f / radius, 1 / depth, texel};
        frame.shadowOffsets[i] = {(i + 0.5f) / cascades - origin.x * frame.shadowScales[i].x,
                                  0.5f - origin.y * frame.shadowScales[i].y, (behind - origin.z) / depth, 0};
        start = end;
    }
    frame.shadowView = toLight;
    frame.cascades = {ends[0], ends[1], distance, 0};
}

void ShadowMap::Collect(const Camera& camera, const Frustum& frustum, float texel) {
    items.clear();
    casters.clear();
    for (Renderer* renderer : RenderList::Get().renderers) {
        if (!renderer->CastsShadows() || renderer->IsHiddenByLod() ||
            !(camera.layerMask >> renderer->GetObject().Layer() & 1))
            continue;
        const Mesh* mesh = renderer->RenderedMesh();
        if (!mesh || mesh->VertexCount() == 0) continue;
        const Bounds& box = renderer->WorldBounds();
        // Too small to leave more than a dot
        if (box.extents.x + box.extents.y + box.extents.z < texel * 2 || !frustum.Intersects(box)) continue;
        for (int subMesh = 0; subMesh < mesh->SubMeshCount(); ++subMesh) {
            const int count = static_cast<int>(renderer->SharedMaterials().size());
            // The last material serves any further submeshes: with two materials, submeshes 0, 1
            // and 2 use 0, 1 and 1.
            const Material* material =
                count ? renderer->SharedMaterials()[std::min(subMesh, count - 1)].get() : nullptr;
            // Blended materials cast no shadow, nor does an empty entry in the list; a renderer
            // without any materials still does.
            if (material ? material->Queue() >= Shader::kFirstBlendedQueue : count > 0) continue;
            // All that need no program of their own are drawn together.
            const bool simple = !material || material->Shader()->GetCode().HasPlainDepth();
            const std::uint64_t materialKey = simple ? 0 : material->Id().slot;
            // The material takes the upper half of the key, so sorting puts equal materials
            // together and, within them, equal meshes. Must come before the push to items, whose
            // size is the index of the item about to be added.
            casters.push_back(
                {materialKey << 32 | (mesh->Id().slot * 4 + static_cast<std::uint32_t>(subMesh)),
                 static_cast<std::uint32_t>(items.size())});
            const bool own = !simple && !renderer->Overrides().IsEmpty();
            items.push_back({mesh, simple ? &plain : material, renderer->WorldTransform(), renderer,
                             own ? &renderer->Overrides() : nullptr, subMesh});
        }
    }
    std::sort(casters.begin(), casters.end(),
              [](const DrawOrder& a, const DrawOrder& b) { return a.key < b.key; });
}

}  // namespace engine
