/*
 * Checks, converts, cuts and parses UTF-8 text, and encodes bytes as hex or Base64. Unicode
 * conversion and character classes come from ICU; the rest works on single bytes, relying on the
 * fact that UTF-8 continuation bytes are recognizable by their top two bits. Functions that return
 * string_view point into the caller's text, which must outlive the result. No function here keeps
 * state between calls.
 */
#include "engine/base/Text.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <cstring>
#include <random>
#include <unicode/uchar.h>
#include <unicode/ustring.h>
#include <unicode/utf8.h>

namespace engine {
namespace {

constexpr std::string_view kWhiteSpace = " \t\r\n\v\f";
constexpr std::string_view kHexDigits = "0123456789abcdef";
constexpr std::string_view kBase64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

bool IsContinuationByte(char c) {
    return (c & 0xC0) == 0x80;
}
// Changes ASCII letters only, whatever the locale, and so leaves the bytes of multi-byte
// characters alone.
char Lower(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
}

}  // namespace

// Returns the offset of the first byte that doesn't start a well-formed sequence, or npos when the
// whole text is valid.
std::size_t FindInvalidUtf8(std::string_view text) {
    const char* data = text.data();
    const std::size_t size = text.size();
    // Reads 0 past the end, which is no continuation byte, so a sequence cut off by the end of the
    // text counts as invalid.
    const auto byte = [&](std::size_t i) { return i < size ? static_cast<unsigned char>(data[i]) : 0; };
    const auto follows = [&](std::size_t i) { return (byte(i) & 0xC0) == 0x80; };
    std::size_t i = 0;
    while (i < size) {
        std::uint64_t eight;
        // Skips eight ASCII bytes at once: none of them has its top bit set. The memcpy allows any
        // alignment.
        if (i + 8 <= size && (std::memcpy(&eight, data + i, 8), (eight & 0x8080808080808080u) == 0)) {
            i += 8;
            continue;
        }
        // The second byte has a narrower range after some first bytes: E0 and F0 would otherwise
        // allow overlong forms, ED surrogates, and F4 code points above U+10FFFF. C0 and C1 could
        // only start overlong forms, so two-byte sequences begin at C2.
        const unsigned first = byte(i), second = byte(i + 1);
        if (first < 0x80)
            i += 1;
        else if (first >= 0xC2 && first < 0xE0 && follows(i + 1))
            i += 2;
        else if (first >= 0xE0 && first < 0xF0 && follows(i + 1) && follows(i + 2) &&
                 !(first == 0xE0 && second < 0xA0) && !(first == 0xED && second >= 0xA0))  // no surrogates
            i += 3;
        else if (first >= 0xF0 && first < 0xF5 && follows(i + 1) && follows(i + 2) && follows(i + 3) &&
                 !(first == 0xF0 && second < 0x90) && !(first == 0xF4 && second >= 0x90))
            i += 4;
        else
            return i;
    }
    return text.npos;
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string result(text.size(), u'\0');  // never longer than in UTF-8
    UErrorCode error = U_ZERO_ERROR;
    std::int32_t length = 0;
    // Malformed input becomes U+FFFD instead of failing; if ICU still reports an error, the result
    // is empty.
    u_strFromUTF8WithSub(result.data(), std::int32_t(result.size()), &length, text.data(),
                         std::int32_t(text.size()), 0xFFFD, nullptr, &error);
    result.resize(U_SUCCESS(error) ? std::size_t(length) : 0);
    return result;
}

std::string ToUtf8(std::u16string_view text) {
    // One UTF-16 unit needs at most three bytes; a surrogate pair needs four for its two units.
    std::string result(text.size() * 3, '\0');
    UErrorCode error = U_ZERO_ERROR;
    std::int32_t length = 0;
    u_strToUTF8WithSub(result.data(), std::int32_t(result.size()), &length, text.data(),
                       std::int32_t(text.size()), 0xFFFD, nullptr, &error);
    result.resize(U_SUCCESS(error) ? std::size_t(length) : 0);
    return result;
}

// Accepts visible characters and spaces. Malformed UTF-8, angle brackets, tabs, line breaks and
// invisible characters are rejected; empty text passes.
bool IsPlainText(std::string_view text) {
    constexpr UChar32 kBlankBraille = 0x2800;  // the one symbol without ink
    for (std::size_t at = 0; at < text.size();) {
        UChar32 c;
        U8_NEXT(text.data(), at, text.size(), c);
        if (c < 0 || c == '<' || c == '>') return false;
        // u_isgraph alone would accept format characters such as the zero-width joiner, hence the
        // check for default-ignorable ones.
        const bool isVisible =
            c != kBlankBraille && u_isgraph(c) && !u_hasBinaryProperty(c, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
        if (!isVisible && u_charType(c) != U_SPACE_SEPARATOR) return false;
    }
    return true;
}

// Counts code points, not what a reader sees as one character: a letter followed by a combining
// accent counts as two.
std::size_t CountCharacters(std::string_view text) {
    return static_cast<std::size_t>(
        std::ranges::count_if(text, [](char c) { return !IsContinuationByte(c); }));
}

std::string_view TruncateToBytes(std::string_view text, std::size_t bytes) {
    if (bytes >= text.size()) return text;
    // text[bytes] is the first byte to be cut off; if it continues a character, the cut moves back
    // to that character's start. "aé" is 61 C3 A9, so a limit of 2 leaves "a".
    while (bytes > 0 && IsContinuationByte(text[bytes]))
        --bytes;
    return text.substr(0, bytes);
}
std::string_view TruncateToCharacters(std::string_view text, std::size_t characters) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        // The count falls only at the first byte of a character, so the cut lands where the first
        // surplus character starts. For "aéb" and 2, that is offset 3, before "b".
        if (!IsContinuationByte(text[i]) && characters-- == 0) return text.substr(0, i);
    }
    return text;
}

std::string_view Trim(std::string_view text) {
    const std::size_t begin = text.find_first_not_of(kWhiteSpace);
    return begin == text.npos ? std::string_view()
                              : text.substr(begin, text.find_last_not_of(kWhiteSpace) + 1 - begin);
}

// Gives one part more than there are separators, empty ones included: "a,,b" has three parts, and
// empty text has one.
std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (std::size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + 1))
        parts.push_back(text.substr(0, end));
    parts.push_back(text);
    return parts;
}

bool EqualsIgnoreCase(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, [](char x, char y) { return Lower(x) == Lower(y); });
}

std::string ReplaceAll(std::string_view text, std::string_view what, std::string_view with) {
    std::string out;
    // Inserted text isn't searched again: replacing "aa" with "b" in "aaa" gives "ba". An empty
    // `what` would match forever without progress, so the text is returned unchanged.
    for (std::size_t at; !what.empty() && (at = text.find(what)) != text.npos;
         text.remove_prefix(at + what.size()))
        out.append(text.substr(0, at)).append(with);
    return out.append(text);
}

std::optional<std::int64_t> ParseInteger(std::string_view text) {
    text = Trim(text);
    // from_chars accepts a minus but no plus, so one plus is dropped here. "+-5" keeps its plus
    // and is therefore rejected.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    std::int64_t value = 0;
    const char* end = text.data() + text.size();
    const auto read = std::from_chars(text.data(), end, value);
    // Requires the whole text to be consumed, so "12a" fails, as do empty text and values beyond
    // 64 bits.
    if (read.ec != std::errc() || read.ptr != end) return std::nullopt;
    return value;
}

std::string NewGuid() {
    std::random_device random;
    // The fixed 4 marks a version 4 GUID, and y becomes one of the four digits that mark the
    // standard variant.
    std::string text = "xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx";
    for (char& c : text) {
        if (c == 'x') c = kHexDigits[random() % 16];
        if (c == 'y') c = "89ab"[random() % 4];
    }
    return text;
}

std::string EncodeHex(std::span<const std::byte> bytes) {
    std::string text;
    text.reserve(bytes.size() * 2);
    for (const std::byte byte : bytes) {
        text += kHexDigits[std::to_integer<std::size_t>(byte) >> 4];
        text += kHexDigits[std::to_integer<std::size_t>(byte) & 15];
    }
    return text;
}

std::string EncodeBase64(std::span<const std::byte> bytes) {
    std::string out;
    out.reserve((bytes.size() + 2) / 3 * 4);
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        const std::size_t count = std::min<std::size_t>(3, bytes.size() - i);
        std::uint32_t bits = 0;
        for (std::size_t k = 0; k < 3; ++k)
            bits = bits << 8 | (k < count ? std::to_integer<std::uint32_t>(bytes[i + k]) : 0);
        for (std::size_t k = 0; k < 4; ++k)
            out += k <= count ? kBase64[bits >> (18 - 6 * k) & 63] : '=';
    }
    return out;
}

std::optional<std::vector<std::byte>> DecodeBase64(std::string_view text) {
    if (text.size() % 4 != 0) return std::nullopt;
    const std::size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    std::vector<std::byte> out;
    out.reserve(text.size() / 4 * 3);
    std::uint32_t bits = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // Only the final one or two padding signs count as zero digits; one anywhere else isn't in
        // the alphabet and fails the lookup.
        const bool isPadding = i >= text.size() - padding;
        const std::size_t digit = isPadding ? 0 : kBase64.find(text[i]);
        if (digit == kBase64.npos) return std::nullopt;
        bits = bits << 6 | static_cast<std::uint32_t>(digit);
        // Every fourth digit completes 24 bits, written as three bytes. Older groups need no
        // clearing, since the casts keep only the low 24 bits.
        if (i % 4 != 3) continue;
        for (const int shift : {16, 8, 0})
            out.push_back(static_cast<std::byte>(bits >> shift));
    }
    // Drops the bytes that padding stood for: "TQ==" first decodes to 4D 00 00, then shrinks to
    // 4D.
    out.resize(out.size() - padding);
    return out;
}

}  // namespace engine
