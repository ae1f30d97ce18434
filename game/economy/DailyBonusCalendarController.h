#pragma once

#include "game/economy/IDailyBonusCalendarController.h"

/// Gives the daily bonuses.
class DailyBonusCalendarController : public IDailyBonusCalendarController {};
