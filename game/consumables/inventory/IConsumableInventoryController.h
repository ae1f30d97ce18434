#pragma once

/// Keeps the stock model in step with the profile's data.
class IConsumableInventoryController {
public:
    virtual ~IConsumableInventoryController() = default;
};
