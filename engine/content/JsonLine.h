// Finds the line of a value in a JSON document, for error messages.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// The path from the root value: keys, and list indices as numbers.
using JsonPath = std::vector<std::string>;

/// The line of that value's key, or of the list item, from 1; the nearest line that is found in a text that
/// doesn't have it. The text was read without an error before.
int LineOf(std::string_view text, const JsonPath& path);

}  // namespace engine
