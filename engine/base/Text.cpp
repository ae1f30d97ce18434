#include "engine/base/Text.h"

#include <cstdint>
#include <cstring>

namespace engine {

std::size_t FindInvalidUtf8(std::string_view text) {
    const char* data = text.data();
    const std::size_t size = text.size();
    const auto byte = [&](std::size_t i) { return i < size ? static_cast<unsigned char>(data[i]) : 0; };
    const auto follows = [&](std::size_t i) { return (byte(i) & 0xC0) == 0x80; };
    std::size_t i = 0;
    while (i < size) {
        std::uint64_t eight;
        if (i + 8 <= size && (std::memcpy(&eight, data + i, 8), (eight & 0x8080808080808080u) == 0)) {
            i += 8;
            continue;
        }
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

}  // namespace engine
