#pragma once

/// Knows the state of purchases.
class IBankServiceHelper {
public:
    virtual ~IBankServiceHelper() = default;
};
