// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/Delegate.h"

/// Runs flash sales.
class IFlashSaleController {
public:
    virtual ~IFlashSaleController() = default;
    engine::Event<> OnNavigateToFlashSale, OnFlashSaleExpired;
};
