// The parts that better modules add to a vehicle model.
#pragma once

#include <optional>
#include <vector>

#include "game/app/Dispatcher.h"
#include "game/model/catalogue/ModuleType.h"

class IProfile;
class VehicleController;
namespace engine {
class Animation;
class Material;
}  // namespace engine

/// One visible step of one kind of module.
struct Module {
    static constexpr int VISUAL_MODULES_AMOUNT = 5;

    /// From a name like "06_gun_step_B", the cannon's second step; none for other names.
    static std::optional<Module> Parse(engine::SceneObject& object);
    /// From which level of its module the step shows on that vehicle.
    int Level(int vehicleId) const;
    /// Whether the player owns the vehicle and has reached that level on it.
    bool CheckOwnship(IProfile& profile, int vehicleId) const;
    void SetActive(bool active) const;

    ModuleType type = ModuleType::None;
    int id = 0;  // 1 to VISUAL_MODULES_AMOUNT
    engine::Handle<engine::SceneObject> sceneObject;
};

/// Shows the steps that the vehicle has reached, and outlines a new one when it arrives.
class Modules : public engine::Component {
    ENGINE_CLASS(Modules)
public:
    void ShowModules(int vehicleId);

protected:
    void OnCreate() override;
    void OnFrame() override;

private:
    void OnVehicleShown(EventId, EventInfo* info);
    void OnVehicleJoinedBattle(EventId, EventInfo* info);
    void OnModuleReceived(EventId, EventInfo* info);
    /// Null removes the outline.
    void SetOutline(const Module* step);

    std::shared_ptr<engine::Material> outlineMaterial;
    engine::Handle<engine::Animation> animation;  // drives outlineAlpha
    float outlineAlpha = 0;

    std::vector<Module> modules;
    const Module* activeModule = nullptr;                 // the outlined one
    engine::Handle<VehicleController> vehicleController;  // none in the hangar
    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
