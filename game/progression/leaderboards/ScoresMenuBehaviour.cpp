#include "game/progression/leaderboards/ScoresMenuBehaviour.h"

ENGINE_MEMBERS(ScoresMenuBehaviour, engine::Component) {}
ENGINE_MEMBERS(ScoresMenuBehaviourPlayer, ScoresMenuBehaviour) {}
ENGINE_MEMBERS(ScoresMenuBehaviourClan, ScoresMenuBehaviour) {}
