#pragma once

#include <cstdint>
#include <string_view>

namespace engine {

/// Identifies a type, even an incomplete one, consistently across libraries.
class TypeKey {
public:
    TypeKey() = default;
    template <class T>
    static constexpr const TypeKey& Of() {
        return kOf<T>;
    }

    /// As it is written in the code, "Platoon".
    constexpr std::string_view Name() const { return name; }
    constexpr std::uint64_t Hash() const { return hash; }
    friend constexpr bool operator==(TypeKey a, TypeKey b) { return a.hash == b.hash && a.name == b.name; }

private:
    explicit constexpr TypeKey(std::string_view name) : name(name) {
        for (const char letter : name)
            hash = (hash ^ static_cast<unsigned char>(letter)) * 0x100000001b3u;
    }
    /// Extracts the name from "constexpr auto ...::Written() [with T = Platoon]".
    template <class T>
    static constexpr auto Written() {
        constexpr std::string_view function = __PRETTY_FUNCTION__, before = "T = ";
        constexpr std::size_t from = function.find(before) + before.size();
        return function.substr(from, function.size() - from - 1);
    }

    template <class T>
    static const TypeKey kOf;

    std::string_view name;
    std::uint64_t hash = 0xcbf29ce484222325u;
};

template <class T>
constexpr TypeKey TypeKey::kOf = TypeKey(Written<T>());

}  // namespace engine

template <>
struct std::hash<engine::TypeKey> {
    std::size_t operator()(engine::TypeKey key) const { return key.Hash(); }
};
