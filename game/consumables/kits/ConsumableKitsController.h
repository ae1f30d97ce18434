// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/consumables/kits/IConsumableKitsController.h"

/// Sells kits of consumables.
class ConsumableKitsController : public IConsumableKitsController {};
