#pragma once

/// Gives the bonus for purchases.
class IBonusForPurchaseController {
public:
    virtual ~IBonusForPurchaseController() = default;
};
