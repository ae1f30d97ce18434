#pragma once

#include "engine/scene/Component.h"

/// The random map of the map selection.
class RandomMapSelectorItem : public engine::Component {
    ENGINE_CLASS(RandomMapSelectorItem)
};
