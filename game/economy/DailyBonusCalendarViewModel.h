#pragma once

/// The calendar of daily bonuses as its window shows it.
class DailyBonusCalendarViewModel {};
