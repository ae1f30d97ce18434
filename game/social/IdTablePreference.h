// Tables from one id to another, stored as JSON in a preference: {"1234":56}.
#pragma once

#include <map>
#include <string>
#include <string_view>

using IdTable = std::map<int, int>;

/// Empty when the preference is missing or no JSON object. Throws an engine::Error when it can't be read.
IdTable LoadIdTable(std::string_view key);
/// Writes the preferences at once.
void SaveIdTable(std::string_view key, const IdTable& table);
std::string ToJson(const IdTable& table);
