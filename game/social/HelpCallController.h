#pragma once

#include "game/social/IHelpCallController.h"

/// Calls friends into the battle.
class HelpCallController : public IHelpCallController {};
