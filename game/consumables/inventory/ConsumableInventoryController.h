// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/consumables/inventory/IConsumableInventoryController.h"

/// Keeps the consumables that the player owns.
class ConsumableInventoryController : public IConsumableInventoryController {};
