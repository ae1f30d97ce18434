/*
 * Holds two independent components. Flare builds a small quad on demand and submits it to each
 * camera except previews; LensFlareDistanceScale sets the brightness of a lens flare every frame.
 */
#include "game/render/lighting/Flare.h"

#include "engine/base/Log.h"
#include "engine/graphics/SpriteRenderer.h"

using namespace engine;

ENGINE_MEMBERS(Flare, engine::Component) {
    members.Field("color", &Flare::color);
    members.Required("material", &Flare::material);
}

const std::shared_ptr<Mesh>& Flare::FlareMesh() {
    if (flareMesh) return flareMesh;
    flareMesh = std::make_shared<Mesh>();
    flareMesh->SetPath("Flare (Procedural)");
    flareMesh->SetVertices(std::vector<Vector3>(4));
    // The colour is baked into the vertices, so a changed one shows only after OnDisable has
    // dropped the mesh and it is built again.
    flareMesh->SetColors(std::vector(4, ToColor32(color)));
    flareMesh->SetUv(0, std::vector<Vector2>{{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    // These are corner directions for the shader, in the same order as the texture coordinates:
    // (-1, -1) goes with (0, 0).
    flareMesh->SetNormals(std::vector<Vector3>{{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
    flareMesh->SetIndices(std::vector<std::uint32_t>{0, 1, 2, 3}, 0, Topology::Quads);
    // The vertices coincide and span no box, so a tiny one is set by hand.
    flareMesh->SetBounds({{}, Vector3::One() * 0.00005f});
    return flareMesh;
}

void Flare::OnDisable() {
    beforeCamera.Disable();
    flareMesh = nullptr;
}

void Flare::Draw(Camera& camera) {
    if (camera.kind != CameraKind::Preview && material)
        camera.Draw(FlareMesh(), GetObject().LocalToWorld(), material, GetObject().Layer());
}

ENGINE_MEMBERS(VQ::FX::LensFlareDistanceScale, engine::Component) {
    members.Field("nearSize", &LensFlareDistanceScale::nearSize);
    members.Field("farSize", &LensFlareDistanceScale::farSize);
    members.Field("maxDistance", &LensFlareDistanceScale::maxDistance);
}

namespace VQ::FX {

// Not on creation: cameras register when they are enabled, which is after all of a scene's creation hooks.
void LensFlareDistanceScale::OnStart() {
    lens = GetObject().Get<LensFlare>();
    camera = Camera::Main();
    if (camera) return;
    LogError("Main camera not found. Destroy LensFlareDistanceScale");
    Destroy();
}

void LensFlareDistanceScale::OnFrame() {
    if (!lens || !camera) return;
    const Vector3 toCamera = camera->GetObject().Position() - GetObject().Position();
    // The squares are compared directly, without a root. At distance 35 of 70 the ratio is 0.25,
    // which gives a brightness of about 0.32.
    lens->SetBrightness(Lerp(nearSize, farSize, Dot(toCamera, toCamera) / (maxDistance * maxDistance)));
}

}  // namespace VQ::FX
