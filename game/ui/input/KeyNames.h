#pragma once

#include <string>

#include "engine/input/Devices.h"

/// The key's name as it stands on the player's keyboard, in his language: "Z", "Leertaste", "Num 5". Empty for None.
std::string KeyName(engine::Key key);
/// The same for a small button, which doesn't tell left from right: "Shift", "Leer".
std::string ShortKeyName(engine::Key key);
