// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Reads the daily bonuses from the server's data.
class DailyBonusDataParser {};
