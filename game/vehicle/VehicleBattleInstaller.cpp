/*
 * Prepares one vehicle's network view and then binds the services that work on it. The view gets
 * its id and payload first, because the vehicle later reads its spawn data from that payload. A
 * bot gets a shared aiming controller type and its own turret controller, and the method ends
 * there; a player's vehicle goes on to the behaviours that depend on touch and assistance.
 */
#include "game/vehicle/VehicleBattleInstaller.h"

#include "engine/graphics/Camera.h"
#include "engine/services/Container.h"
#include "game/bots/vehicles/TurretControllerBot.h"
#include "game/hud/controls/MainBattleStateModel.h"
#include "game/model/IProfile.h"
#include "game/vehicle/CruiseControlModifier.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/VehicleParams.h"
#include "game/vehicle/aiming/AimingBehaviours.h"
#include "game/vehicle/aiming/AimingController.h"
#include "game/vehicle/camera/IBattleCamera.h"
#include "game/vehicle/turret/TurretBehaviours.h"
#include "game/vehicle/turret/TurretControllerBase.h"

using namespace engine;
using namespace VehicleOptions;

void VehicleBattleInstaller::InstallBindings(Container& c) const {
    NetworkView* const view = vehicle.GetObject().Get<NetworkView>();
    if (!view)
        throw Error(vehicle.GetObject().Name() + " has no RealtimeView Component and will be destroyed");
    view->SetUp(playerRealtimeId, data);
    vehicle.realtimeView = view;
    // The vehicle parses its payload as a bot's or a player's according to this flag, so it has to
    // be set before initialisation.
    vehicle.isBot = isBot;

    c.Bind<VehicleController>().Instance(vehicle);
    c.Bind<AimingController>().WithInterfaces<IAimingController>().AtStart();
    if (isBot) {
        c.Bind<ITurretController>().To<TurretControllerBot>().AtStart();
        return;
    }
    c.Bind<IAimingControllerBehaviour>().To<AutoAimingBehaviour>().AtStart();
    c.Bind<IAimingControllerBehaviour>().To<TouchAutoAimingBehaviour>().AtStart();
    c.Bind<ITurretBehaviour>().To<TurretAutoAimingBehaviour>().AtStart();
    // Bound under an id, so that it is requested as the modifier of this one axis.
    c.Bind<IValueModifier>().To<CruiseControlModifier>().Id(VehicleParams::YAxisModifier).AtStart();
    c.Bind<ITurretController>().To<TurretControllerBase>().AtStart();
}
