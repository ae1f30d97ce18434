// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// The battlefield.
class Map : public engine::Component {
    ENGINE_CLASS(Map)
};
