// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Plays the sounds of the game, by id and by event.
class AudioDispatcher : public engine::Component {
    ENGINE_CLASS(AudioDispatcher)
};
