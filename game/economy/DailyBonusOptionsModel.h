#pragma once

/// The daily bonuses of this month.
class DailyBonusOptionsModel {};
