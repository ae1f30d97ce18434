#pragma once

#include "engine/base/Enum.h"

// clang-format off
/// The lessons of the battle tutorial.
ENGINE_ENUM(BattleLessons,
    Greetings = 0, Move = 1, Turret = 2, Throttle = 3, UpDown = 4, PickUpBonus = 5, Fire = 6, UseDefense = 7,
    KillEnemies = 8, WarmTrap = 9, FireOnTarget = 10, UseSuperWeapon = 11)
// clang-format on
