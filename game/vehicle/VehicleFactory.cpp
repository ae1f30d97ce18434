/*
 * Copies a vehicle template, poses the copy and places it in a container scope of its own, which
 * VehicleBattleInstaller fills with the vehicle's bindings.
 */
#include "game/vehicle/VehicleFactory.h"

#include "engine/content/Template.h"
#include "engine/services/Container.h"
#include "game/vehicle/VehicleBattleInstaller.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

VehicleController& VehicleFactory::Create(const Template& model, Vector3 spawnPosition,
                                          Quaternion spawnRotation, int viewId, Value payload,
                                          bool isBot) const {
    NewTree tree = model.Copy();
    auto* const vehicle = tree.Root().Get<VehicleController>();
    if (!vehicle) throw Error(model.Path() + " is no vehicle");
    // The pose is set before placement, so the bindings are installed on a vehicle that already
    // stands at its spawn point.
    tree.Root().SetPose(spawnPosition, spawnRotation);
    const VehicleBattleInstaller installer{*vehicle, isBot, viewId, std::move(payload)};
    scope.PlaceWithScope(std::move(tree), nullptr, [&](Container& own) { installer.InstallBindings(own); });
    return *vehicle;
}
