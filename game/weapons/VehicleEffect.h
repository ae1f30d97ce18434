// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/Enum.h"

/// Changes one parameter of a vehicle in battle.
class VehicleEffect {
public:
    ENGINE_NESTED_ENUM(ParameterType, None = 0, Armor = 1, MaxArmor = 2, Attack = 3, Speed = 4, RoF = 5,
                       Regeneration = 6, RocketAttack = 7, IRCMRoF = 8, TakenDamageRatio = 9, Shield = 10)
};
