// JSON text to values and back.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/Value.h"

namespace engine {

/// Reads one JSON text. Numbers without a point or exponent are Long, others Double. An Error says what is
/// wrong, at which line and column; `name` (a file, an address) stands in its text.
Value ParseJson(std::string_view text, std::string_view name = "JSON");

ENGINE_ENUM(JsonStyle, Compact, Indented)

/// Members in their order, numbers in their shortest exact form, "/" as it is, objects of the game as null.
std::string WriteJson(const Value& value, JsonStyle style = JsonStyle::Compact);

}  // namespace engine
