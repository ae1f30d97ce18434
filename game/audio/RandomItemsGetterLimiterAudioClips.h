#pragma once

#include <memory>

#include "engine/sound/SoundClip.h"
#include "game/util/RandomItems.h"

/// Picks sounds of a battle so that none comes again too soon.
using RandomItemsGetterLimiterAudioClips = RandomItemsGetterLimiter<std::shared_ptr<engine::SoundClip>>;
