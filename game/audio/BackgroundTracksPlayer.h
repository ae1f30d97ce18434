// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Plays the music of each scene.
class BackgroundTracksPlayer : public engine::Component {
    ENGINE_CLASS(BackgroundTracksPlayer)
};
