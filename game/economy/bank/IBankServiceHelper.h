// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Knows the state of purchases.
class IBankServiceHelper {
public:
    virtual ~IBankServiceHelper() = default;
};
