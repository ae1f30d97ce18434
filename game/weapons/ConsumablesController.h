#pragma once

#include "game/weapons/IConsumablesController.h"

/// Sells consumables.
class ConsumablesController : public IConsumablesController {};
