#pragma once

/// Sells kits of consumables.
class IConsumableKitsController {
public:
    virtual ~IConsumableKitsController() = default;
};
