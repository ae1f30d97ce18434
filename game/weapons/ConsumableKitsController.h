#pragma once

#include "game/weapons/IConsumableKitsController.h"

/// Sells kits of consumables.
class ConsumableKitsController : public IConsumableKitsController {};
