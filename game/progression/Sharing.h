#pragma once

#include <string>

#include "engine/scene/Routine.h"

/// Posts the text and a screenshot of this frame to the player's social network; nothing happens while he is logged in nowhere.
engine::Routine ShareWithScreenshot(std::string text);
