#pragma once

/// Reads the daily bonuses from the server's data.
class DailyBonusDataParser {};
