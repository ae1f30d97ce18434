// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/consumables/inventory/IConsumableInventoryPanelController.h"

/// Puts consumables into the slots for battle.
class ConsumableInventoryPanelController : public IConsumableInventoryPanelController {};
