// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Which daily bonuses the player has taken.
class DailyBonusProfileDataModel {};
