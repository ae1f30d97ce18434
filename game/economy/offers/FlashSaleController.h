// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/economy/offers/IFlashSaleController.h"

/// Runs flash sales.
class FlashSaleController : public IFlashSaleController {};
