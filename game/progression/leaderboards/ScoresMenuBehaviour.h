// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// What a leaderboard does with the row that is pressed.
class ScoresMenuBehaviour : public engine::Component {
    ENGINE_CLASS(ScoresMenuBehaviour)
};
class ScoresMenuBehaviourPlayer : public ScoresMenuBehaviour {
    ENGINE_CLASS(ScoresMenuBehaviourPlayer)
};
class ScoresMenuBehaviourClan : public ScoresMenuBehaviour {
    ENGINE_CLASS(ScoresMenuBehaviourClan)
};
