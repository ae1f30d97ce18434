// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The consumables that the player owns.
class ConsumableInventoryModel {};
