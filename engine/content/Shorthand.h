// Short forms in content sources, expanded while packing. content/README.md describes them for authors.
#pragma once

#include <optional>
#include <string_view>

#include "engine/base/Value.h"

namespace engine {

/// The UIRect fields that an object's "anchor", "fill", "at", "size" or "pivot" stands for; none for any other key.
/// Throws when the value is wrong.
std::optional<Value> ExpandRectShorthand(std::string_view key, const Value& stored);

/// Turns each "target.Operation" or "target.Operation(argument)" among an event's calls into its long form. A single
/// call needs no list around it. The argument is JSON, or else a text without quotes.
Value ExpandCalls(const Value& stored);

}  // namespace engine
