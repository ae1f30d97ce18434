/*
 * Hashes bytes with XXH3 and turns hashes into text and back. The texts name cache files, so
 * another algorithm or format would orphan those already stored.
 */
#include "engine/content/Hash128.h"

#include <charconv>
#include <cstdio>
#include <xxhash.h>

namespace engine {

std::string Hash128::ToText() const {
    // 32 digits and the terminating zero. Both halves are padded: high 1 and low 255 give fifteen
    // zeros, "1", fourteen zeros, "ff".
    char text[33];
    std::snprintf(text, sizeof(text), "%016llx%016llx", static_cast<unsigned long long>(high),
                  static_cast<unsigned long long>(low));
    return text;
}

std::optional<Hash128> Hash128::FromText(std::string_view text) {
    Hash128 hash;
    const auto read = [](std::string_view digits, std::uint64_t& value) {
        return std::from_chars(digits.data(), digits.data() + 16, value, 16).ptr == digits.data() + 16;
    };
    // The length is checked first, since each read takes 16 characters unconditionally.
    if (text.size() != 32 || !read(text.substr(0, 16), hash.high) || !read(text.substr(16), hash.low))
        return std::nullopt;
    return hash;
}

Hash128 HashOf(std::span<const std::byte> bytes) {
    const XXH128_hash_t hash = XXH3_128bits(bytes.data(), bytes.size());
    return {hash.high64, hash.low64};
}
Hash128 HashOf(std::string_view text) {
    return HashOf(std::as_bytes(std::span(text)));
}

}  // namespace engine
