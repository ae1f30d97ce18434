// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Runs flash sales.
class IFlashSaleController {
public:
    virtual ~IFlashSaleController() = default;
};
