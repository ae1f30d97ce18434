// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/services/Factory.h"
#include "game/model/catalogue/ModuleType.h"

/// From where the hangar's camera looks at a module.
class CamLookTransform {
public:
    using Factory = engine::Factory<CamLookTransform, ModuleType>;

    explicit CamLookTransform(ModuleType moduleType) : moduleType(moduleType) {}

    const ModuleType moduleType;
};
