// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/Delegate.h"

/// Gives the daily bonuses.
class IDailyBonusCalendarController {
public:
    virtual ~IDailyBonusCalendarController() = default;
    engine::Event<> OnNavigateToDailyBonus;
};
