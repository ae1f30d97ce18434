// Numbers in the bytes that players send each other. Peers expect either byte order, by class and field.
#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstddef>
#include <span>
#include <type_traits>
#include <vector>

#include "engine/base/Object.h"

namespace RealtimeBytes {

// A NaN or infinity would spread through physics and sums, so it is neither sent nor accepted.
inline void CheckNumber(double value) {
    if (!std::isfinite(value)) throw engine::Error("a number is not finite");
}

template <class T>
void Put(std::vector<std::byte>& bytes, const T& value, std::endian order = std::endian::big) {
    if constexpr (std::is_floating_point_v<T>) CheckNumber(value);
    auto raw = std::bit_cast<std::array<std::byte, sizeof(T)>>(value);
    if (order != std::endian::native) std::reverse(raw.begin(), raw.end());
    bytes.insert(bytes.end(), raw.begin(), raw.end());
}

/// Reads the number at `index` and advances it. Throws when the bytes end.
template <class T>
T Take(std::span<const std::byte> bytes, std::size_t& index, std::endian order = std::endian::big) {
    std::array<std::byte, sizeof(T)> raw;
    if (index > bytes.size() || bytes.size() - index < raw.size())
        throw engine::Error("the data ends too early");
    std::copy_n(bytes.begin() + static_cast<std::ptrdiff_t>(index), raw.size(), raw.begin());
    index += raw.size();
    if (order != std::endian::native) std::reverse(raw.begin(), raw.end());
    const T value = std::bit_cast<T>(raw);
    if constexpr (std::is_floating_point_v<T>) CheckNumber(value);
    return value;
}

/// Throws when bytes are left over.
inline void CheckEnd(std::span<const std::byte> bytes, std::size_t index) {
    if (index != bytes.size()) throw engine::Error("the data is followed by more");
}

}  // namespace RealtimeBytes
