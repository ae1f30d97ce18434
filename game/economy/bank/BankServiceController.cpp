#include "game/economy/bank/BankServiceController.h"

ENGINE_MEMBERS(BankServiceController) {}
