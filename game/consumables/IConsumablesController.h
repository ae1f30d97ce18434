// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Sells consumables.
class IConsumablesController {
public:
    virtual ~IConsumablesController() = default;
};
