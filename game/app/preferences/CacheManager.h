#pragma once

#include <cstddef>
#include <span>
#include <string_view>
#include <vector>

/// Byte blocks cached in the stored preferences for a number of hours.
namespace CacheManager {

/// Logs an error and changes nothing when the key exists.
void Add(std::string_view key, std::span<const std::byte> data, int storageDuration);
/// Whether the entry exists and has not expired; deletes an expired one.
bool Check(std::string_view key);
std::vector<std::byte> Get(std::string_view key);
void Delete(std::string_view key);
void ClearOutdatedCache();

}  // namespace CacheManager
