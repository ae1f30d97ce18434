/*
 * Finds the points that the hangar camera looks at for a module type. They are searched by path
 * below the vehicle's model, so the result depends on which vehicle is in view and whether its
 * model is there.
 */
#include "game/hangar/camera/CamLookTransform.h"

#include "engine/base/Log.h"
#include "game/hangar/shops/VehicleShop.h"
#include "game/hangar/stage/HangarVehicle.h"
#include "game/model/IProfile.h"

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
    // Null both when the model has no such object and when the object lacks the component.
    const engine::SceneObject* points = GetObject().Find(CamLookTransform::CAM_LOOK_POINTS_PATH);
    return points ? points->Get<CameraLookPoints>() : nullptr;
}

CamLookTransform CamLookTransform::Factory::Create(ModuleType type) const {
    const HangarVehicle* slot =
        VehicleShop::Instance ? VehicleShop::Instance->HangarVehicleInView() : nullptr;
    // The installed vehicle stands in only when the shop gives none. A vehicle in view without a
    // model leads to the empty result instead.
    if (!slot) slot = profile.InstalledHangarVehicle();
    const engine::SceneObject* model = slot ? slot->Model() : nullptr;
    engine::SceneObject* point =
        model ? model->Find(engine::Format("{0}/{1}", CAM_LOOK_POINTS_PATH, type)) : nullptr;
    if (point) return {point, point->Find("pivot")};
    engine::LogError("lookTransform == null");
    return {};
}
