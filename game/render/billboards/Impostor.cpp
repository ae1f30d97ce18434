#include "game/render/billboards/Impostor.h"

#include "engine/base/Format.h"
#include "engine/graphics/Graphics.h"
#include "game/util/scene/SceneExtensions.h"

using namespace engine;

ENGINE_MEMBERS(ImpostorAsset, engine::Asset) {
    members.Field("material", &ImpostorAsset::material);
    members.Field("meshes", &ImpostorAsset::meshes);
}
ENGINE_MEMBERS(ImpostorRenderer, engine::Component) {
    members.Field("impostor", &ImpostorRenderer::impostor);
}
ENGINE_MEMBERS(BillboardCreator, engine::Component) {
    members.Required("objectToRender", &BillboardCreator::objectToRender);
    members.Field("imageWidth", &BillboardCreator::imageWidth);
    members.Field("imageHeight", &BillboardCreator::imageHeight);
}

void ImpostorRenderer::OnEnable() {
    if (!impostor || impostor->meshes.empty()) return;
    meshes.clear();
    for (const ImpostorMesh& frame : impostor->meshes)
        meshes.push_back(frame.Build(Format("frame_{0}", static_cast<int>(meshes.size()))));
    renderer = SceneObjectExtensions::GetOrAddComponent<MeshRenderer>(GetObject());
    renderer->SetSharedMaterial(impostor->material);
    renderer->SetSharedMesh(meshes.front());
    beforeCull.Enable();
}

int ImpostorRenderer::FrameFor(Vector3 toCamera, int imagesCount) {
    const float turns = (std::atan2(toCamera.x, toCamera.z) - 5 * kPi / 8) / (-2 * kPi);
    return TruncateToInt(std::min(turns - std::floor(turns), 0.99999f) * imagesCount);
}

void ImpostorRenderer::Face(Camera& camera) {
    SceneObject& object = GetObject();
    const Quaternion parentRotation = object.Parent() ? object.Parent()->Rotation() : Quaternion::Identity();
    const Vector3 toCamera = camera.GetObject().Position() - object.Position();
    // Frames are seen along z, so the object looks away from the camera.
    Vequor::BillboardSystem::TurnTowards(object, object.Position() - toCamera,
                                         parentRotation * Vector3::Up());
    renderer->SetSharedMesh(
        meshes[FrameFor(Inverse(parentRotation) * toCamera, static_cast<int>(meshes.size()))]);
}

void BillboardCreator::OnStart() {
    constexpr float kNearClip = 0.5f, kMargin = 1.01f;
    if (!Graphics::Exists()) return;
    const Bounds bounds = objectToRender->WorldBounds();
    SceneObject& object = SceneObject::Create("BillboardCamera");
    object.SetPosition(bounds.center - Vector3::Forward() * (bounds.extents.z + 2 * kNearClip));
    auto& camera = object.Add<Camera>();
    camera.orthographic = true;
    camera.orthographicSize = kMargin * std::max(bounds.extents.x, bounds.extents.y);
    camera.nearClip = kNearClip;
    camera.farClip = bounds.Size().z + 3 * kNearClip;
    camera.clear = CameraClear::Color;
    camera.background = Color::Clear();
    const auto target = std::make_shared<RenderTarget>(imageWidth, imageHeight);
    camera.Render(target);
    object.DestroyNow();

    Image image = target->Pixels();
    for (Color32& pixel : image.pixels) {
        if (pixel.a > 0) pixel.a = 255;  // billboards are alpha-tested
    }
    captured = std::make_shared<Texture>(image);
}
