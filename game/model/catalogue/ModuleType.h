#pragma once

#include <string>
#include <string_view>

#include "engine/base/Enum.h"

ENGINE_ENUM(ModuleType, None = 0, Cannon = 1, Reloader = 2, Armor = 3, Engine = 4, Tracks = 5)

/// All module types of a vehicle, in numeric order.
inline constexpr ModuleType kModuleTypes[] = {ModuleType::Cannon, ModuleType::Reloader, ModuleType::Armor,
                                              ModuleType::Engine, ModuleType::Tracks};

/// "cannonInfo" for the cannon and "Info": how the catalogue's keys are made.
std::string ModuleKey(ModuleType type, std::string_view ending);
