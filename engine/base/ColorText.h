// Parsing of hexadecimal colours.
#pragma once

#include <optional>
#include <string_view>

#include "engine/base/Math.h"

namespace engine {

/// "#RRGGBB" or "#RRGGBBAA"; none for anything else.
std::optional<Color32> ParseColor(std::string_view text);

}  // namespace engine
