#pragma once

/// Which daily bonuses the player has taken.
class DailyBonusProfileDataModel {};
