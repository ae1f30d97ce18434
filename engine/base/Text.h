// Small helpers for texts, which are UTF-8 everywhere.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Where the first byte stands that is no UTF-8; npos when all is well.
std::size_t FindInvalidUtf8(std::string_view text);

/// Characters as Unicode counts them; and as 16-bit units, which input fields and other peers count.
std::size_t CountCharacters(std::string_view text);
std::size_t CountUtf16(std::string_view text);
/// The longest beginning of whole characters that fits.
std::string_view TruncateToBytes(std::string_view text, std::size_t bytes);
std::string_view TruncateToCharacters(std::string_view text, std::size_t characters);

/// Without white space at both ends.
std::string_view Trim(std::string_view text);
/// The parts between the marks, empty ones too: "a//b" has three.
std::vector<std::string_view> Split(std::string_view text, char mark);
/// Whether they differ at most in the case of ASCII letters.
bool EqualsIgnoreCase(std::string_view a, std::string_view b);
std::string ReplaceAll(std::string_view text, std::string_view what, std::string_view with);

/// A whole number in digits, with or without a sign and white space around it. (Culture::ParseNumber reads others.)
std::optional<std::int64_t> ParseInteger(std::string_view text);

/// A new random one, "f81d4fae-7dec-41d0-a765-00a0c91e6bf6".
std::string NewGuid();

std::string EncodeBase64(std::span<const std::byte> bytes);
/// None when the text is no Base64.
std::optional<std::vector<std::byte>> DecodeBase64(std::string_view text);

}  // namespace engine
