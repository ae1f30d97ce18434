/*
 * Registers TankIndicators as an engine component with an empty member list.
 */
#include "game/hud/TankIndicators.h"

ENGINE_MEMBERS(TankIndicators, engine::Component) {}
