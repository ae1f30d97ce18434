#pragma once

/// Gives the daily bonuses.
class IDailyBonusCalendarController {
public:
    virtual ~IDailyBonusCalendarController() = default;
};
