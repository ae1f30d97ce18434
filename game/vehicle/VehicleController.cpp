#include "game/vehicle/VehicleController.h"

#include "engine/content/Template.h"
#include "engine/services/Container.h"

ENGINE_MEMBERS(VehicleController, engine::Component) {}

VehicleController& VehicleController::Factory::Create(const engine::Template& model,
                                                      engine::Vector3 spawnPosition,
                                                      engine::Quaternion spawnRotation, int playerId,
                                                      engine::Value data, bool isBot) const {
    engine::NewTree tree = model.Copy();
    tree.Root().SetPosition(spawnPosition);
    tree.Root().SetRotation(spawnRotation);
    auto* vehicle = tree.Root().Get<VehicleController>();
    if (!vehicle) throw engine::Error(model.Path() + " is no vehicle");
    vehicle->playerId = playerId;
    vehicle->data = std::move(data);
    vehicle->isBot = isBot;
    scope.PlaceWithScope(std::move(tree), nullptr);
    return *vehicle;
}
