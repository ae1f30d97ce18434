// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Puts consumables into the slots for battle.
class IConsumableInventoryPanelController {
public:
    virtual ~IConsumableInventoryPanelController() = default;
};
