// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// The entry that founds a platoon.
class PlatoonCreationMapSelectorItem : public engine::Component {
    ENGINE_CLASS(PlatoonCreationMapSelectorItem)
};
