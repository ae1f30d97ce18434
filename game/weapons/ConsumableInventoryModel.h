#pragma once

/// The consumables that the player owns.
class ConsumableInventoryModel {};
