// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Sells kits of consumables.
class IConsumableKitsController {
public:
    virtual ~IConsumableKitsController() = default;
};
