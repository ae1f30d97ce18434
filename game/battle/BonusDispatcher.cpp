/*
 * Registers BonusDispatcher with the engine; its member list is empty.
 */
#include "game/battle/BonusDispatcher.h"

ENGINE_MEMBERS(BonusDispatcher, engine::Component) {}
