// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The daily bonuses of this month.
class DailyBonusOptionsModel {};
