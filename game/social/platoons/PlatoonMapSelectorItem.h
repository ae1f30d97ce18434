// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// A platoon's entry in the map selection.
class PlatoonMapSelectorItem : public engine::Component {
    ENGINE_CLASS(PlatoonMapSelectorItem)
};
