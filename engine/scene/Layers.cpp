/*
 * Converts between layer names, layer numbers and bit masks through one table, in which the index
 * of a name is its layer number and its bit. Masks are read from numbers or lists of names, and
 * written as names where each layer in them has one.
 */
#include "engine/scene/Layers.h"

#include <array>

namespace engine {
namespace {

// Reordering would change the meaning of masks stored as numbers and of kIgnoreRaycastLayer.
// Layers 3, 6, 7 and 16 to 31 have no name.
constexpr std::array<std::string_view, 32> kNames = {
    "Default", "TransparentFX",  "Ignore Raycast", "",         "Water",    "UI",           "",
    "",        "Terrain",        "Items",          "Vehicles", "Outlines", "Destructible", "Debris",
    "Border",  "CameraObstacle",
};

}  // namespace

int LayerByName(std::string_view name) {
    for (std::size_t i = 0; i < kNames.size(); ++i) {
        if (!name.empty() && kNames[i] == name) return static_cast<int>(i);
    }
    return -1;
}

std::string_view LayerName(int layer) {
    return layer >= 0 && layer < static_cast<int>(kNames.size()) ? kNames[layer] : std::string_view();
}

LayerMask::LayerMask(std::initializer_list<std::string_view> names) {
    for (const std::string_view name : names) {
        if (const int layer = LayerByName(name); layer >= 0) bits |= 1u << layer;
    }
}

void ReadField(const Value& stored, LayerMask& field, FieldReader&) {
    if (stored.IsNumber()) {
        field.bits = static_cast<std::uint32_t>(stored.ToLong());
        return;
    }
    if (!stored.IsList() && !stored.IsNone()) ThrowWrongField(stored, "a list of layer names");
    field.bits = 0;
    // Terrain and Vehicles are layers 8 and 10, which gives 256 + 1024 = 1280.
    for (const Value& name : stored.Items()) {
        const int layer = LayerByName(name.ToText());
        if (layer < 0) ThrowWrongField(name, "the name of a layer");
        field.bits |= 1u << layer;
    }
}

Value WriteField(LayerMask field) {
    Value names = Value::List();
    for (int layer = 0; layer < 32; ++layer) {
        if (!field.Has(layer)) continue;
        // A list would lose the nameless layer, so the whole mask becomes a number: kQueryLayers
        // is written as 4294967291.
        if (LayerName(layer).empty()) return static_cast<std::int64_t>(field.bits);
        names.Add(LayerName(layer));
    }
    return names;
}

}  // namespace engine
