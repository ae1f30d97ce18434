/*
 * Registers the bank's controller with the engine, listing no members for it.
 */
#include "game/economy/BankServiceController.h"

ENGINE_MEMBERS(BankServiceController) {}
