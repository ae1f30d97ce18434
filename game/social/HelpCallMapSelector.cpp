/*
 * Registers HelpCallMapSelector as an engine component that binds no members.
 */
#include "game/social/HelpCallMapSelector.h"

ENGINE_MEMBERS(HelpCallMapSelector, engine::Component) {}
