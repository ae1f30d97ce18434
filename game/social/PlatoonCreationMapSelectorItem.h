#pragma once

#include "engine/scene/Component.h"

/// The entry that founds a platoon.
class PlatoonCreationMapSelectorItem : public engine::Component {
    ENGINE_CLASS(PlatoonCreationMapSelectorItem)
};
