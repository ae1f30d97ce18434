// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/economy/daily/IDailyBonusCalendarController.h"

/// Gives the daily bonuses.
class DailyBonusCalendarController : public IDailyBonusCalendarController {};
