#pragma once

#include "game/economy/IFlashSaleController.h"

/// Runs flash sales.
class FlashSaleController : public IFlashSaleController {};
