#pragma once

#include "game/services/analytics/AnalyticsEnums.h"

/// How the analytics services name a IBattleController::EndBattleCause. Leaving by hand has an event of its own.
AnalyticsEnums::Action BattleEndAction(int cause);
