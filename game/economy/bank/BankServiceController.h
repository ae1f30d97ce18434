// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/Members.h"
#include "game/economy/bank/IBankServiceController.h"
#include "game/economy/bank/IBankServiceCoordinator.h"
#include "game/economy/bank/IBankServiceHelper.h"

/// The bank: purchases, and the way to them. In the hangar it has that scene's services too.
class BankServiceController : public engine::Object,
                              public IBankServiceController,
                              public IBankServiceHelper,
                              public IBankServiceCoordinator {
    ENGINE_CLASS(BankServiceController)
};
