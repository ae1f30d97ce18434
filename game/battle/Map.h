#pragma once

#include "engine/scene/Component.h"

/// The battlefield.
class Map : public engine::Component {
    ENGINE_CLASS(Map)
};
