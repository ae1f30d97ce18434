// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/consumables/IConsumablesController.h"

/// Sells consumables.
class ConsumablesController : public IConsumablesController {};
