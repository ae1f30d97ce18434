// The 32 layers of scene objects. Cameras, ray casts and collisions filter by them.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>

#include "engine/base/Fields.h"

namespace engine {

/// The number of the layer with that name, or -1.
int LayerByName(std::string_view name);
/// Empty for a layer that has none.
std::string_view LayerName(int layer);

/// A set of layers, one bit each. In content a list of names: ["Terrain", "Vehicles"].
struct LayerMask {
    std::uint32_t bits = 0;

    constexpr LayerMask() = default;
    constexpr LayerMask(std::uint32_t bits) : bits(bits) {}
    /// The layers with these names; unknown ones are left out.
    LayerMask(std::initializer_list<std::string_view> names);
    constexpr operator std::uint32_t() const { return bits; }
    constexpr bool Has(int layer) const { return bits >> (layer & 31) & 1; }
};

inline constexpr int kIgnoreRaycastLayer = 2;
inline constexpr LayerMask kAllLayers = ~0u;
/// The default mask of ray casts and other queries: all layers but "Ignore Raycast".
inline constexpr LayerMask kQueryLayers = ~(1u << kIgnoreRaycastLayer);

void ReadField(const Value& stored, LayerMask& field, FieldReader&);
Value WriteField(LayerMask field);

}  // namespace engine
