/*
 * Registers ScoresManager as an engine component without members to fill.
 */
#include "game/progression/ScoresManager.h"

ENGINE_MEMBERS(ScoresManager, engine::Component) {}
