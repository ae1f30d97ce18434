// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Sells what the bank offers.
class IBankServiceController {
public:
    virtual ~IBankServiceController() = default;
};
