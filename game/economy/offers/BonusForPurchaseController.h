// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/economy/offers/IBonusForPurchaseController.h"

/// Gives the bonus for purchases.
class BonusForPurchaseController : public IBonusForPurchaseController {};
