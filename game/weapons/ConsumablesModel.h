#pragma once

#include "game/weapons/IConsumablesModel.h"

/// The catalogue of consumables.
class ConsumablesModel : public IConsumablesModel {};
