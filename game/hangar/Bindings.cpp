#include "game/hangar/Bindings.h"

#include "engine/services/Container.h"
#include "game/battle/GameManager.h"
#include "game/hangar/HangarController.h"
#include "game/hangar/camera/HangarCameraController.h"
#include "game/hangar/stage/VehicleStorage.h"

using engine::Container;

void BindHangar(Container& c) {
    c.Bind<VehicleStorage>().WithInterfaces<IVehicleStorage>().AtRoot().AtStart();
    c.Bind<GameManager>();
    c.Bind<HangarController>()
        .WithInterfaces<IHangarController>()
        .FromTemplate("HangarContextTemplates/HangarController")
        .AtStart();
    c.Bind<HangarCameraController>()
        .WithInterfaces<IHangarCamera>()
        .FromTemplate("HangarContextTemplates/HangarCamera")
        .AtStart();
}
