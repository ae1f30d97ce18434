#pragma once

/// Keeps the consumables that the player owns.
class IConsumableInventoryController {
public:
    virtual ~IConsumableInventoryController() = default;
};
