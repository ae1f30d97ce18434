#pragma once

#include "engine/services/Factory.h"
#include "game/model/ModuleType.h"

/// From where the hangar's camera looks at a module.
class CamLookTransform {
public:
    using Factory = engine::Factory<CamLookTransform, ModuleType>;

    explicit CamLookTransform(ModuleType moduleType) : moduleType(moduleType) {}

    const ModuleType moduleType;
};
