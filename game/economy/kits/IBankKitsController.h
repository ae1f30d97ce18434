// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Offers the bank's kits.
class IBankKitsController {
public:
    virtual ~IBankKitsController() = default;
};
