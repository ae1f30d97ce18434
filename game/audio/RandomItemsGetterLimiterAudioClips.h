#pragma once

#include <memory>

#include "engine/sound/SoundClip.h"
#include "game/util/math/RandomItems.h"

/// Picks varied clips for destructible scenery, so that none repeats too soon.
using RandomItemsGetterLimiterAudioClips = RandomItemsGetterLimiter<std::shared_ptr<engine::SoundClip>>;
