// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/consumables/IConsumableDataParser.h"

/// Reads consumables from the server's data.
class ConsumableDataParser : public IConsumableDataParser {};
