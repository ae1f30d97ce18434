// JSON parsing and serialization.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/Value.h"

namespace engine {

/// Parses a JSON document. Numbers without a point or exponent become Long, others Double. Throws an Error
/// with line, column and `name` (a file or URL).
Value ParseJson(std::string_view text, std::string_view name = "JSON");

ENGINE_ENUM(JsonStyle, Compact, Indented)

/// Keeps member order, writes numbers in their shortest round-trip form, leaves "/" unescaped and writes game
/// objects as null.
std::string WriteJson(const Value& value, JsonStyle style = JsonStyle::Compact);

}  // namespace engine
