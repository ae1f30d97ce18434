#pragma once

#include <string>

#include "engine/base/Delegate.h"

class IFlashSaleController {
public:
    virtual ~IFlashSaleController() = default;

    /// From here until OnCloseFlashSaleWindow, the sale's end raises OnFlashSaleExpired.
    virtual void OnOpenFlashSaleWindow() = 0;
    virtual void OnCloseFlashSaleWindow() = 0;
    /// For developers: a sale of that product for 30 seconds.
    virtual void TestFlashSale(std::string key) = 0;

    engine::Event<> OnNavigateToFlashSale, OnFlashSaleExpired;
};
