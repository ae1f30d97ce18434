#pragma once

#include "game/economy/IBankServiceController.h"
#include "game/economy/IBankServiceCoordinator.h"
#include "game/economy/IBankServiceHelper.h"

/// The bank: purchases, and the way to them.
class BankServiceController : public IBankServiceController,
                              public IBankServiceHelper,
                              public IBankServiceCoordinator {};
