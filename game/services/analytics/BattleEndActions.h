#pragma once

#include "game/services/analytics/AnalyticsEnums.h"

/// How the analytics services name a BattleController::EndBattleCause. Leaving by hand has an event of its own.
AnalyticsEnums::Action BattleEndAction(int cause);
