#pragma once

/// Runs flash sales.
class IFlashSaleController {
public:
    virtual ~IFlashSaleController() = default;
};
