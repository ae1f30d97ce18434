#include "game/hangar/camera/CamLookTransform.h"

#include "engine/base/Log.h"

ENGINE_MEMBERS(HangarVehicleCamParams, engine::Component) {
    members.Field("minDistanceToVehicle", &HangarVehicleCamParams::minDistanceToVehicle);
}

CamLookTransform CamLookTransform::Find(const engine::SceneObject& model, ModuleType type) {
    engine::SceneObject* point = model.Find(engine::Format("{0}/{1}", CAM_LOOK_POINTS_PATH, type));
    if (point) return {point, point->Find("pivot")};
    engine::LogError("lookTransform == null");
    return {};
}
