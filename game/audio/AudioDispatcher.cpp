#include "game/audio/AudioDispatcher.h"

ENGINE_MEMBERS(AudioDispatcher, engine::Component) {}
