// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/social/helpcalls/IHelpCallController.h"

/// Calls friends into the battle.
class HelpCallController : public IHelpCallController {};
