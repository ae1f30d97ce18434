#pragma once

/// Puts consumables into the slots for battle.
class IConsumableInventoryPanelController {
public:
    virtual ~IConsumableInventoryPanelController() = default;
};
