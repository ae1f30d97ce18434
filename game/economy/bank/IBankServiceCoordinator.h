// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Brings the player to the bank when his money does not do.
class IBankServiceCoordinator {
public:
    virtual ~IBankServiceCoordinator() = default;
};
