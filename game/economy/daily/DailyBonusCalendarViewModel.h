// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The calendar of daily bonuses as its window shows it.
class DailyBonusCalendarViewModel {};
