#pragma once

#include "engine/base/Enum.h"
#include "engine/base/Object.h"

/// The lessons of the first battle, for those who report them.
class IBattleTutorial {
public:
    // clang-format off
    ENGINE_NESTED_ENUM(BattleLessons,
        Greetings = 0, Move = 1, Turret = 2, Throttle = 3, UpDown = 4, PickUpBonus = 5, Fire = 6, UseDefense = 7,
        KillEnemies = 8, WarmTrap = 9, FireOnTarget = 10, UseSuperWeapon = 11)
    // clang-format on

    /// None outside of the tutorial's battle.
    inline static engine::Handle<IBattleTutorial> Instance;

    virtual ~IBattleTutorial() = default;
    virtual BattleLessons CurrentBattleLesson() const = 0;
};
