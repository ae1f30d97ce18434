#pragma once

#include <cstddef>
#include <span>
#include <string_view>
#include <vector>

/// Blocks of bytes that are kept for some hours, among the stored preferences.
namespace CacheManager {

/// A key that is taken stays as it is, with a logged error.
void Add(std::string_view key, std::span<const std::byte> data, int storageDuration);
/// Whether it is there and still good; one that isn't is deleted.
bool Check(std::string_view key);
std::vector<std::byte> Get(std::string_view key);
void Delete(std::string_view key);
void ClearOutdatedCache();

}  // namespace CacheManager
