// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/economy/kits/IBankKitsController.h"

/// Offers the bank's kits.
class BankKitsController : public IBankKitsController {};
