#include "game/progression/leaderboards/ScoresManager.h"

ENGINE_MEMBERS(ScoresManager, engine::Component) {}
