#pragma once

#include "engine/scene/Component.h"

/// A map of the map selection.
class MapSelector : public engine::Component {
    ENGINE_CLASS(MapSelector)
};
