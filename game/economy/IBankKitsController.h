#pragma once

/// Offers the bank's kits.
class IBankKitsController {
public:
    virtual ~IBankKitsController() = default;
};
