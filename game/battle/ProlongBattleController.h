// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/battle/IProlongBattleController.h"

/// Prolongs battles.
class ProlongBattleController : public IProlongBattleController {};
