// What a hangar model tells the camera.
#pragma once

#include "engine/scene/SceneObject.h"
#include "game/model/catalogue/ModuleType.h"

class IProfile;

/// From where the camera looks at one module of a model.
struct CamLookTransform {
    static constexpr std::string_view CAM_LOOK_POINTS_PATH = "CamLookPoints";

    /// Finds the look points of the vehicle that the shop shows, or else of the installed one.
    class Factory {
    public:
        explicit Factory(const IProfile& profile) : profile(profile) {}
        /// None, with a logged error, when the model has no look point for that module.
        CamLookTransform Create(ModuleType type) const;

    private:
        const IProfile& profile;
    };

    explicit operator bool() const { return LookTransform && Pivot; }

    engine::Handle<engine::SceneObject> LookTransform;  // where the camera ends up
    engine::Handle<engine::SceneObject> Pivot;          // ahead of it, on the module: where the rig ends up
};

/// On the child "CamLookPoints" of a hangar model. Its fields are required, so packing fails for a model that lacks a point.
class CameraLookPoints : public engine::Component {
    ENGINE_CLASS(CameraLookPoints)
public:
    engine::Handle<engine::SceneObject> Cannon, Reloader, Armor, Engine, Tracks;
};

/// On the root of a hangar model.
class HangarVehicleCamParams : public engine::Component {
    ENGINE_CLASS(HangarVehicleCamParams)
public:
    /// Null when the model has none.
    CameraLookPoints* LookPoints() const;

    float minDistanceToVehicle = -5;  // the camera's local z at its nearest, so negative
};
