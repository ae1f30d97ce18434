/*
 * Registers the wheel's controller as an engine component, listing no members.
 */
#include "game/economy/FortuneWheelController.h"

ENGINE_MEMBERS(FortuneWheelController, engine::Component) {}
