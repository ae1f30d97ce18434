#pragma once

#include "game/progression/IQuestsController.h"

/// Follows the daily quests.
class QuestsController : public IQuestsController {};
