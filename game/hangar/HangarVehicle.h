// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "game/hangar/HangarVehicleCamParams.h"

class IProfile;
namespace engine {
class Container;
class Template;
}  // namespace engine

/// The place of one vehicle on the hangar's stage. Its model is there only while the place is active.
class HangarVehicle : public engine::Component {
    ENGINE_CLASS(HangarVehicle)
public:
    int VehicleId() const { return id; }
    void SetVehicleId(int vehicleId) { id = vehicleId; }
    /// None before the model is there.
    HangarVehicleCamParams* CamParams() const { return camParams.Get(); }
    /// The model has come; null when it says nothing to the camera.
    engine::Event<HangarVehicleCamParams*> CamParamsLoaded;
    bool IsLoading() const { return isLoading; }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    static engine::Task<> LoadGeometry(engine::Handle<HangarVehicle> self);
    void Place(const engine::Template& model);

    IProfile* profile = nullptr;
    engine::Container* container = nullptr;
    engine::Handle<HangarVehicleCamParams> camParams;
    int id = 0;  // of the catalogue; 0 until the storage has set it
    bool isLoading = false;
};
