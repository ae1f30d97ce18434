#pragma once

#include "game/services/analytics/AnalyticsEnums.h"

/// How the analytics services name an IBattleController::EndBattleCause. Leaving by hand has an event of its own.
AnalyticsEnums::Action BattleEndAction(int cause);
