// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// The random map of the map selection.
class RandomMapSelectorItem : public engine::Component {
    ENGINE_CLASS(RandomMapSelectorItem)
};
