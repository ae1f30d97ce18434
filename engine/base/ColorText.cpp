/*
 * Turns a hexadecimal colour into four bytes, rejecting text that is not hexadecimal to its end.
 */
#include "engine/base/ColorText.h"

#include <charconv>

namespace engine {

std::optional<Color32> ParseColor(std::string_view text) {
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return std::nullopt;
    std::uint32_t bits = 0;
    const char* end = text.data() + text.size();
    if (std::from_chars(text.data() + 1, end, bits, 16).ptr != end) return std::nullopt;
    // Six digits get an opaque alpha: #FF8000 gives 0xFF8000, then 0xFF8000FF.
    if (text.size() == 7) bits = bits << 8 | 255;
    const auto byte = [bits](int shift) { return static_cast<std::uint8_t>(bits >> shift); };
    return Color32{byte(24), byte(16), byte(8), byte(0)};
}

}  // namespace engine
