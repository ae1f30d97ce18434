#pragma once

/// Sells what the bank offers.
class IBankServiceController {
public:
    virtual ~IBankServiceController() = default;
};
