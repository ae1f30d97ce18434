#pragma once

#include "game/weapons/IConsumableInventoryController.h"

/// Keeps the consumables that the player owns.
class ConsumableInventoryController : public IConsumableInventoryController {};
