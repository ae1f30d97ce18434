#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "game/model/Game.h"

class BodykitController;
class HangarVehicleCamParams;
class IProfile;
class VehicleInfo;
namespace engine {
class Container;
class MeshRenderer;
class Template;
}  // namespace engine

/// The slot of one vehicle on the hangar's stage. Its model exists only while the slot is active.
class HangarVehicle : public engine::Component {
    ENGINE_CLASS(HangarVehicle)
public:
    int VehicleId() const { return id; }
    void SetVehicleId(int vehicleId) { id = vehicleId; }
    const VehicleInfo& Info() const;
    /// 7 for "07_VL2_hangar".
    static std::optional<int> TryParseIdFromObjectName(std::string_view name);
    /// From the name of this slot; an engine::Error when it holds no id.
    int IdFromObjectName() const;

    /// From the moment the slot is switched on until its model stands there with its kits, or has failed to load.
    bool IsLoading() const { return isLoading; }
    /// The model has arrived; null when it has no parameters for the camera.
    engine::Event<HangarVehicleCamParams*> CamParamsLoaded;

    // --- The model and its parts; null without one
    engine::SceneObject* Model() const;
    HangarVehicleCamParams* CamParams() const;
    BodykitController* Bodykit() const;
    engine::MeshRenderer* BodyRenderer() const;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    static engine::Task<> LoadGeometry(engine::Handle<HangarVehicle> self, int load);
    void UnloadGeometry();
    void CreateModel(const engine::Template& source);
    void CorrectPlacement(engine::SceneObject& model) const;
    void DrawInstalledKits();

    int id = 0;     // of the catalogue; 0 until the storage has set it
    int loads = 0;  // a load gives up when the slot was switched since it began
    bool isLoading = false;
    IProfile* profile = nullptr;
    engine::Container* container = nullptr;
};

namespace GameInfo {

/// The root object of the hangar scene, for the title that places its vehicles by it; else empty.
std::string_view GetHangarSceneSceneObjectName(Interface currentGame, bool isVip);

}  // namespace GameInfo
