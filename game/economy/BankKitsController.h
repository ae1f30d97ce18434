#pragma once

#include "game/economy/IBankKitsController.h"

/// Offers the bank's kits.
class BankKitsController : public IBankKitsController {};
