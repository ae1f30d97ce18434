#pragma once

#include "game/battle/IProlongBattleController.h"

/// Prolongs battles.
class ProlongBattleController : public IProlongBattleController {};
