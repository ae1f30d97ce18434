// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/progression/quests/IQuestsController.h"

/// Follows the daily quests.
class QuestsController : public IQuestsController {};
