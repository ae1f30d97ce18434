// Content hashes.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace engine {

/// A 128-bit non-cryptographic hash.
struct Hash128 {
    // The defaulted comparison starts with `high`, so hashes sort as their texts do.
    std::uint64_t high = 0, low = 0;

    /// 32 hexadecimal digits.
    std::string ToText() const;
    // None unless the text is exactly 32 hexadecimal digits; capital letters are accepted too.
    static std::optional<Hash128> FromText(std::string_view text);
    friend auto operator<=>(const Hash128&, const Hash128&) = default;
};

Hash128 HashOf(std::span<const std::byte> bytes);
Hash128 HashOf(std::string_view text);

}  // namespace engine
