#pragma once

#include "game/weapons/IConsumableDataParser.h"

/// Reads consumables from the server's data.
class ConsumableDataParser : public IConsumableDataParser {};
