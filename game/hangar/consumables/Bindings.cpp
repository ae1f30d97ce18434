/*
 * Registers the services of the consumables with the container, in groups that the installers call
 * one by one. The functions keep no state of their own; they only add bindings to the container
 * they are given. Models come first, since the controllers and view models are built on them.
 */
#include "game/hangar/consumables/Bindings.h"

#include "engine/services/Container.h"
#include "game/consumables/ConsumableDataParser.h"
#include "game/consumables/ConsumablesModel.h"
#include "game/consumables/inventory/ConsumableInventoryController.h"
#include "game/consumables/inventory/ConsumableInventoryModel.h"
#include "game/consumables/inventory/ConsumableInventoryPanelModel.h"
#include "game/consumables/inventory/ConsumableInventoryPanelViewModel.h"
#include "game/hangar/consumables/ConsumableInventoryPanelController.h"
#include "game/hangar/consumables/ConsumableKitsController.h"
#include "game/hangar/consumables/ConsumableKitsModel.h"
#include "game/hangar/consumables/ConsumableKitsViewModel.h"
#include "game/hangar/consumables/ConsumablesController.h"
#include "game/hangar/consumables/ConsumablesViewModel.h"

using engine::Container;

void BindConsumableModels(Container& c) {
    // Bound under the class and the interface, because users differ:
    // ConsumableInventoryPanelController takes this model as IConsumablesModel but the panel's
    // model by its class.
    c.Bind<ConsumablesModel>().WithInterfaces<IConsumablesModel>().AtStart();
    c.Bind<ConsumableKitsModel>().WithInterfaces<IConsumableKitsModel>().AtStart();
    c.Bind<ConsumableInventoryModel>().AtStart();
    c.Bind<ConsumableInventoryPanelModel>().WithInterfaces<IConsumableInventoryPanelModel>().AtStart();
}

void BindConsumableControllers(Container& c) {
    c.Bind<ConsumableShop>();
    c.Bind<IConsumableDataParser>().To<ConsumableDataParser>().AtStart();
    c.Bind<IConsumablesController>().To<ConsumablesController>().AtStart();
    c.Bind<IConsumableKitsController>().To<ConsumableKitsController>().AtStart();
    c.Bind<IConsumableInventoryController>().To<ConsumableInventoryController>().AtStart();
    // Its constructor subscribes to the consumables and kits controllers, so both interfaces must
    // be bound for it to be built.
    c.Bind<IConsumableInventoryPanelController>().To<ConsumableInventoryPanelController>().AtStart();
}

void BindInventoryViewModel(Container& c) {
    c.Bind<ConsumableInventoryPanelViewModel>().AtStart();
}

void BindConsumableShopViewModels(Container& c) {
    c.Bind<ConsumablesViewModel>().AtStart();
    c.Bind<ConsumableKitsViewModel>().AtStart();
}
