#pragma once

#include <functional>

#include "engine/base/Delegate.h"

class IDailyBonusCalendarController {
public:
    virtual ~IDailyBonusCalendarController() = default;

    /// Claims today's prize. A failure is only logged.
    virtual void ReceiveDailyBonus(std::function<void()> successCallback) = 0;

    /// A prize is waiting: the calendar should be shown.
    engine::Event<> OnNavigateToDailyBonus;
};
