#include "game/audio/BackgroundTracksPlayer.h"

ENGINE_MEMBERS(BackgroundTracksPlayer, engine::Component) {}
