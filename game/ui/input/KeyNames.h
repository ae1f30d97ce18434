#pragma once

#include <string>

#include "engine/input/Devices.h"

/// The key's name as it stands on the player's keyboard, in his language: "Z", "Leertaste", "Num 5". Empty for None.
std::string KeyName(engine::Key key);
