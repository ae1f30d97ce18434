#pragma once

#include "game/economy/IBonusForPurchaseController.h"

/// Gives the bonus for purchases.
class BonusForPurchaseController : public IBonusForPurchaseController {};
