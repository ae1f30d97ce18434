// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Gives the daily bonuses.
class IDailyBonusCalendarController {
public:
    virtual ~IDailyBonusCalendarController() = default;
};
