/*
 * Shows an object as one of several prebuilt meshes, chosen by the camera's bearing. Enabling
 * builds all meshes of the asset and shows the first; after that, each camera about to cull turns
 * the object and swaps the shared mesh. FrameFor and BearingOf must keep the same first bearing
 * and direction, since one is the inverse of the other up to the width of a frame.
 */
#include "game/render/billboards/Impostor.h"

#include "engine/base/Format.h"
#include "game/util/scene/SceneExtensions.h"

using namespace engine;

ENGINE_MEMBERS(ImpostorAsset, ViewAtlasAsset) {
    members.Field("axis", &ImpostorAsset::axis);
    members.Field("frameSkip", &ImpostorAsset::frameSkip);
    members.Field("meshes", &ImpostorAsset::meshes);
}
ENGINE_MEMBERS(ImpostorRenderer, engine::Component) {
    members.Field("impostor", &ImpostorRenderer::impostor);
}

namespace {

constexpr float kFirstBearing = 5 * kPi / 8;  // radians

}  // namespace

void ImpostorRenderer::OnEnable() {
    if (!impostor || impostor->meshes.empty()) return;
    // Enabling again rebuilds the list, and the indices must match the asset's meshes.
    meshes.clear();
    for (const ImpostorMesh& frame : impostor->meshes)
        meshes.push_back(frame.Build(Format("frame_{0}", static_cast<int>(meshes.size()))));
    renderer = SceneObjectExtensions::GetOrAddComponent<MeshRenderer>(GetObject());
    renderer->SetSharedMaterial(impostor->material);
    renderer->SetSharedMesh(meshes.front());
    beforeCull.Enable();
}

int ImpostorRenderer::FrameFor(Vector3 toCamera, int imagesCount) {
    // Dividing by a negative full turn makes the index grow as the bearing falls. With 8 images,
    // bearing 90 gives 22.5 / 360 = 0.0625 turns, times 8 is 0.5, so frame 0.
    const float turns = (std::atan2(toCamera.x, toCamera.z) - kFirstBearing) / (-2 * kPi);
    // Subtracting the floor wraps negative turns into range. Rounding can still yield exactly 1,
    // and the cap then keeps the index below imagesCount.
    return TruncateToInt(std::min(turns - std::floor(turns), 0.99999f) * imagesCount);
}

float ImpostorRenderer::BearingOf(int frame, int imagesCount) {
    // Frame 0 of 8 gives 112.5 - 22.5 = 90. The result isn't wrapped, so later frames have
    // negative bearings: frame 7 gives -225.
    return kFirstBearing * kDegrees - (frame + 0.5f) * 360 / imagesCount;
}

void ImpostorRenderer::Face(Camera& camera) {
    SceneObject& object = GetObject();
    const Quaternion parentRotation = object.Parent() ? object.Parent()->Rotation() : Quaternion::Identity();
    const Vector3 toCamera = camera.GetObject().Position() - object.Position();
    // Frames are seen along z, so the object looks away from the camera.
    Vequor::BillboardSystem::TurnTowards(object, object.Position() - toCamera,
                                         parentRotation * Vector3::Up());
    // The parent's space is unaffected by the turn just made, so the choice of frame depends only
    // on where the camera stands.
    renderer->SetSharedMesh(
        meshes[FrameFor(Inverse(parentRotation) * toCamera, static_cast<int>(meshes.size()))]);
}
