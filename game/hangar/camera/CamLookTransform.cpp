#include "game/hangar/camera/CamLookTransform.h"

#include "engine/base/Log.h"

ENGINE_MEMBERS(CameraLookPoints, engine::Component) {
    members.Required("Cannon", &CameraLookPoints::Cannon);
    members.Required("Reloader", &CameraLookPoints::Reloader);
    members.Required("Armor", &CameraLookPoints::Armor);
    members.Required("Engine", &CameraLookPoints::Engine);
    members.Required("Tracks", &CameraLookPoints::Tracks);
}
ENGINE_MEMBERS(HangarVehicleCamParams, engine::Component) {
    members.Field("minDistanceToVehicle", &HangarVehicleCamParams::minDistanceToVehicle);
}

CameraLookPoints* HangarVehicleCamParams::LookPoints() const {
    const engine::SceneObject* points = GetObject().Find(CamLookTransform::CAM_LOOK_POINTS_PATH);
    return points ? points->Get<CameraLookPoints>() : nullptr;
}

CamLookTransform CamLookTransform::Find(const engine::SceneObject& model, ModuleType type) {
    engine::SceneObject* point = model.Find(engine::Format("{0}/{1}", CAM_LOOK_POINTS_PATH, type));
    if (point) return {point, point->Find("pivot")};
    engine::LogError("lookTransform == null");
    return {};
}
