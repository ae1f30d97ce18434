// String helpers. Strings are UTF-8 everywhere.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// The offset of the first invalid byte; npos when the string is valid.
std::size_t FindInvalidUtf8(std::string_view text);

/// Invalid sequences become U+FFFD.
std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view text);

/// Whether it has only visible characters and spaces, on one line and without markup.
bool IsPlainText(std::string_view text);

/// The length in code points.
std::size_t CountCharacters(std::string_view text);
/// The longest prefix that fits without splitting a character.
std::string_view TruncateToBytes(std::string_view text, std::size_t bytes);
std::string_view TruncateToCharacters(std::string_view text, std::size_t characters);

/// Without white space at both ends.
std::string_view Trim(std::string_view text);
/// Splits at every separator and keeps empty parts: "a//b" has three.
std::vector<std::string_view> Split(std::string_view text, char separator);
/// ASCII case-insensitive comparison.
bool EqualsIgnoreCase(std::string_view a, std::string_view b);
std::string ReplaceAll(std::string_view text, std::string_view what, std::string_view with);

/// Parses a decimal integer with optional sign and surrounding white space. (See also Culture::ParseNumber.)
std::optional<std::int64_t> ParseInteger(std::string_view text);

/// A random UUID: "f81d4fae-7dec-41d0-a765-00a0c91e6bf6".
std::string NewGuid();

/// Two lower-case digits per byte.
std::string EncodeHex(std::span<const std::byte> bytes);
std::string EncodeBase64(std::span<const std::byte> bytes);
/// None when the text is not valid Base64.
std::optional<std::vector<std::byte>> DecodeBase64(std::string_view text);

}  // namespace engine
