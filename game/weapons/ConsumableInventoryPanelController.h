#pragma once

#include "game/weapons/IConsumableInventoryPanelController.h"

/// Puts consumables into the slots for battle.
class ConsumableInventoryPanelController : public IConsumableInventoryPanelController {};
