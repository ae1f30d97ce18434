/*
 * Turns a camera's pose and lens settings into matrices and coordinate conversions, and starts its
 * drawing. Enabled cameras register in the shared RenderList, where Main looks for one. The
 * conversions in both directions divide or multiply by the same entries of Projection, so they
 * stay in step with it. Draw only queues meshes, whereas Render hands the whole camera to
 * SceneDrawer at once with a target swapped in for that call. ApplyEffects reworks an image in
 * place.
 */
#include "engine/graphics/Camera.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderList.h"
#include "engine/graphics/SceneDrawer.h"

namespace engine {

Event<> Camera::BeginFrame;
Event<Camera&> Camera::BeforeCull, Camera::BeforeCamera, Camera::BeforeRender, Camera::AfterRender;

Camera::Camera() = default;
Camera::~Camera() = default;

Camera* Camera::Main() {
    const std::vector<Camera*>& cameras = RenderList::Get().cameras;
    for (Camera* camera : cameras) {
        if (camera->GetObject().Tag() == "MainCamera") return camera;
    }
    return cameras.empty() ? nullptr : cameras.front();
}

void Camera::OnEnable() {
    RenderList::Add(RenderList::Get().cameras, this);
}
void Camera::OnDisable() {
    RenderList::Remove(RenderList::Get().cameras, this);
    // Meshes queued but not yet drawn are dropped, which also releases this camera's share in
    // their mesh and material.
    queuedMeshes.clear();
}

// Size in pixels of the viewport, not of the whole target. Without target or window it assumes
// 1280 x 720, so the coordinate functions still work; a viewport of width 0.5 then gives 640.
Vector2 Camera::PixelSize() const {
    const Vector2 whole = target               ? target->Size()
                          : Graphics::Exists() ? Graphics::Current().Size()
                                               : Vector2{1280, 720};
    return {whole.x * viewport.width, whole.y * viewport.height};
}
float Camera::Aspect() const {
    if (aspect > 0) return aspect;
    const Vector2 size = PixelSize();
    return size.y > 0 ? size.x / size.y : 1;
}

Matrix4 Camera::View() const {
    // The object's scale is left out on purpose: a scaled parent or camera object must not stretch
    // the image or change view depths.
    return Inverse(Matrix4::Compose(GetObject().Position(), GetObject().Rotation(), Vector3::One()));
}

// Both branches map nearClip to -1 and farClip to 1 in depth. Entries are column-major, so m[14]
// is the z translation and m[11] feeds view z into w.
Matrix4 Camera::Projection() const {
    Matrix4 p;
    const float length = farClip - nearClip;
    if (orthographic) {
        p.m[0] = 1 / (orthographicSize * Aspect());
        p.m[5] = 1 / orthographicSize;
        p.m[10] = 2 / length;
        p.m[14] = -(farClip + nearClip) / length;
    } else {
        // Half the vertical angle sets the scale: 60 degrees gives 1 / tan(30) = 1.73. The width
        // follows from Aspect, so a wider window shows more at the sides.
        const float scale = 1 / std::tan(fieldOfView * 0.5f * kRadians);
        p.m[0] = scale / Aspect();
        p.m[5] = scale;
        p.m[10] = (farClip + nearClip) / length;
        p.m[11] = 1;
        p.m[14] = -2 * farClip * nearClip / length;
        // With m[11] = 1 this makes w the plain view depth, the divisor WorldToViewport uses.
        p.m[15] = 0;
    }
    return p;
}

Vector3 Camera::WorldToViewport(Vector3 point) const {
    const Vector3 viewPoint = View().Point(point);
    const Matrix4 p = Projection();
    // The tiny value avoids a division by zero in the camera's own plane. Behind the camera w is
    // negative and x and y come out mirrored, so callers must check that z is positive.
    const float w = orthographic ? 1 : viewPoint.z != 0 ? viewPoint.z : 1e-6f;
    return {(p.m[0] * viewPoint.x / w + 1) / 2, (p.m[5] * viewPoint.y / w + 1) / 2, viewPoint.z};
}
Vector3 Camera::WorldToScreen(Vector3 point) const {
    const Vector3 position = WorldToViewport(point);
    const Vector2 size = PixelSize();
    // The first term is the viewport's offset in pixels. With x and width both 0.5 on a 1280 wide
    // target, size.x is 640 and the offset 0.5 / 0.5 * 640 = 640.
    return {viewport.x / viewport.width * size.x + position.x * size.x,
            viewport.y / viewport.height * size.y + position.y * size.y, position.z};
}
Vector3 Camera::ScreenToWorld(Vector3 position) const {
    const Vector2 size = PixelSize();
    const Matrix4 p = Projection();
    const float x = 2 * (position.x / size.x - viewport.x / viewport.width) - 1;
    const float y = 2 * (position.y / size.y - viewport.y / viewport.height) - 1;
    // Multiplying by the depth undoes the perspective division. position.z is measured along the
    // view axis, not along the ray through the pixel.
    const float w = orthographic ? 1 : position.z;
    const Vector3 local = {x * w / p.m[0], y * w / p.m[5], position.z};
    return GetObject().Position() + GetObject().Rotation() * local;
}
Ray Camera::ScreenToRay(Vector2 position) const {
    const Vector3 near = ScreenToWorld({position.x, position.y, nearClip});
    // Any second depth would do, as the difference is normalized. Using two points serves both
    // projections: perspective rays spread out, orthographic ones stay parallel.
    const Vector3 far = ScreenToWorld({position.x, position.y, nearClip + 100});
    return {near, Normalized(far - near)};
}

void Camera::Draw(std::shared_ptr<const Mesh> mesh, const Matrix4& transform,
                  std::shared_ptr<const Material> material, int layer, int subMesh,
                  const Properties* overrides) {
    if (!mesh || !material || !(layerMask >> layer & 1)) return;
    // The overrides are copied, so the caller may change or discard its Properties after the call.
    queuedMeshes.push_back({std::move(mesh), std::move(material), transform, subMesh,
                            overrides ? std::make_unique<Properties>(*overrides) : nullptr});
}

void Camera::ApplyEffects(RenderTarget& image) {
    for (const auto& component : GetObject().Components()) {
        const auto* effect = dynamic_cast<const ImageEffect*>(component.get());
        if (!effect || !effect->IsRunning() || !effect->material) continue;
        // A shader can't read the image it draws to, so each effect reads a copy and writes back.
        // The next effect therefore starts from the result of the previous one.
        const auto before = RenderTarget::Temporary(image.Width(), image.Height(), image.Format());
        Graphics::Current().Blit(image, before.get());
        Graphics::Current().Blit(*before, &image, effect->material.get());
    }
}

void Camera::Render(std::shared_ptr<RenderTarget> into) {
    if (!Graphics::Exists()) return;
    // A null `into` leaves the target as it is. The old target is held in `kept` and put back
    // afterwards, so the swap lasts only for this drawing.
    const std::shared_ptr<RenderTarget> kept = std::exchange(target, into ? into : target);
    SceneDrawer::Get().DrawNow(*this);
    target = kept;
}

}  // namespace engine

ENGINE_MEMBERS(engine::ImageEffect, engine::Component) {
    members.Field("material", &ImageEffect::material);
}
ENGINE_MEMBERS(engine::Camera, engine::Component) {
    members.Field("fieldOfView", &Camera::fieldOfView);
    members.Field("orthographic", &Camera::orthographic);
    members.Field("orthographicSize", &Camera::orthographicSize);
    members.Field("nearClip", &Camera::nearClip);
    members.Field("farClip", &Camera::farClip);
    members.Field("layerMask", &Camera::layerMask);
    members.Field("clear", &Camera::clear);
    members.Field("background", &Camera::background);
    members.Field("depth", &Camera::depth);
    members.Field("viewport", &Camera::viewport);
    members.Field("postProcessing", &Camera::postProcessing);
    members.Field("depthTexture", &Camera::depthTexture);
    members.Field("shadows", &Camera::shadows);
    members.Field("kind", &Camera::kind);
}
