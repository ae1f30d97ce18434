/*
 * Tells the service container how to build the hangar's services. Matchmakers are chosen by the
 * class that asks for one, ports are bound to adapters that look for the scene on each call, and
 * the scene's own objects come partly from templates.
 */
#include "game/hangar/Bindings.h"

#include "engine/services/Container.h"
#include "game/battle/GameManager.h"
#include "game/hangar/CorePorts.h"
#include "game/hangar/HangarController.h"
#include "game/hangar/camera/HangarCameraController.h"
#include "game/hangar/mapselection/MapSelectorItemPool.h"
#include "game/hangar/mapselection/PlayerCountMapSelector.h"
#include "game/hangar/notifications/NotificationsManager.h"
#include "game/hangar/stage/VehicleStorage.h"
#include "game/social/helpcalls/HelpCallMapSelector.h"
#include "game/social/helpcalls/HelpCallMatchMaker.h"
#include "game/social/platoons/PlatoonCreationMapSelectorItem.h"
#include "game/social/platoons/PlatoonMapSelectorItem.h"
#include "game/social/platoons/PlatoonMatchMaker.h"

using engine::Container;

// All three bindings serve the same interface and differ in the condition, so a new class that
// takes an IMatchMaker has to be added to one of them.
void BindMatchmakers(Container& c) {
    // Each entry of the map selection owns its matchmaker.
    c.Bind<IMatchMaker>()
        .To<PlatoonMatchMaker>()
        .Transient()
        .WhenInjectedInto<PlatoonMapSelectorItem, PlatoonCreationMapSelectorItem>();
    c.Bind<IMatchMaker>().To<MatchMaker>().Transient().WhenInjectedInto<RandomMapSelectorItem, MapSelector>();
    c.Bind<IMatchMaker>().To<HelpCallMatchMaker>().Transient().WhenInjectedInto<HelpCallMapSelector>();
}

// The adapters hold no scene object, so they can be bound before a hangar exists.
void BindHangarPorts(Container& c) {
    c.Bind<IHangarController>().To<HangarControllerPort>();
    c.Bind<IVehicleShop>().To<VehicleShopPort>();
    c.Bind<IVehicleStorage>().To<VehicleStoragePort>();
}

void BindHangar(Container& c) {
    c.Bind<VehicleStorage>().AtRoot().AtStart();
    c.Bind<GameManager>();
    c.Bind<HangarController>().FromTemplate("HangarContextTemplates/HangarController").AtStart();
    // Bound as itself and as IHangarCamera, so that users of the interface get this same camera.
    c.Bind<HangarCameraController>()
        .WithInterfaces<IHangarCamera>()
        .FromTemplate("HangarContextTemplates/HangarCamera")
        .AtStart();
}

void BindMapSelection(Container& c, const engine::PoolSettings& pool) {
    c.Bind<MapSelectorItemPool>().Arguments(pool);
}

void BindNotifications(Container& c) {
    c.Bind<NotificationsManager>().AtStart();
}
