// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// A map of the map selection.
class MapSelector : public engine::Component {
    ENGINE_CLASS(MapSelector)
};
