// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Gives the bonus for purchases.
class IBonusForPurchaseController {
public:
    virtual ~IBonusForPurchaseController() = default;
};
