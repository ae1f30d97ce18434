#pragma once

/// Brings the player to the bank when his money does not do.
class IBankServiceCoordinator {
public:
    virtual ~IBankServiceCoordinator() = default;
};
