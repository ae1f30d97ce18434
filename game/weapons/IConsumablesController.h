/*
 * An empty interface whose implementations can be deleted through a base pointer.
 */
#pragma once

/// Sells consumables.
class IConsumablesController {
public:
    virtual ~IConsumablesController() = default;
};
