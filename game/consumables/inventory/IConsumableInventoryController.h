// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Keeps the consumables that the player owns.
class IConsumableInventoryController {
public:
    virtual ~IConsumableInventoryController() = default;
};
