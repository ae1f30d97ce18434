// Binary serialization for packed content, files and messages: little-endian, without padding.
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/Object.h"

namespace engine {

static_assert(std::endian::native == std::endian::little);

/// Numbers, enumerations, vectors, and structs of these without padding.
template <class T>
concept Plain = std::is_trivially_copyable_v<T> && !std::is_pointer_v<T> && !std::is_same_v<T, bool>;

/// The same bytes as a string, without a copy.
inline std::string_view AsText(std::span<const std::byte> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

class ByteWriter {
public:
    template <Plain T>
    void Add(const T& value) {
        AddBytes(std::as_bytes(std::span(&value, 1)));
    }
    void Add(bool value) { Add(static_cast<std::uint8_t>(value)); }
    void AddBytes(std::span<const std::byte> more) { bytes.insert(bytes.end(), more.begin(), more.end()); }
    void AddBytes(std::string_view text) { AddBytes(std::as_bytes(std::span(text))); }
    /// Prefixed with a 32-bit length.
    void AddText(std::string_view text) { AddList(std::span(text.data(), text.size())); }
    template <Plain T>
    void AddList(std::span<const T> items) {
        Add(static_cast<std::uint32_t>(items.size()));
        AddBytes(std::as_bytes(items));
    }
    template <Plain T>
    void AddList(const std::vector<T>& items) {
        AddList(std::span<const T>(items));
    }

    std::vector<std::byte> bytes;
};

/// Reads what a ByteWriter wrote, in the same order. Safe for untrusted input: reading past the end throws an
/// Error, and lengths are checked before anything is allocated.
class ByteReader {
public:
    explicit ByteReader(std::span<const std::byte> bytes) : rest(bytes) {}

    template <Plain T>
    T Read() {
        T value;
        std::memcpy(&value, ReadBytes(sizeof(T)).data(), sizeof(T));
        return value;
    }
    bool ReadBool() { return Read<std::uint8_t>() != 0; }
    /// Returns a view into the source buffer.
    std::span<const std::byte> ReadBytes(std::size_t size) {
        if (size > rest.size()) throw Error("the data ends too early");
        const auto taken = rest.first(size);
        rest = rest.subspan(size);
        return taken;
    }
    std::string_view ReadText() { return AsText(ReadBytes(Read<std::uint32_t>())); }
    template <Plain T>
    std::vector<T> ReadList() {
        const std::size_t count = Read<std::uint32_t>();
        if (count > rest.size() / sizeof(T)) throw Error("the data ends too early");
        std::vector<T> items(count);
        if (count) std::memcpy(items.data(), ReadBytes(count * sizeof(T)).data(), count * sizeof(T));
        return items;
    }

    std::size_t Remaining() const { return rest.size(); }

private:
    std::span<const std::byte> rest;
};

}  // namespace engine
