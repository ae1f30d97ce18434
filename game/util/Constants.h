// The layers and tags used in code.
#pragma once

#include <string_view>

#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace Vequor::Constants {

// These are names, not layer numbers, and must match the engine's spelling exactly, including the
// space in "Ignore Raycast".
struct Layer {
    static constexpr std::string_view DEFAULT = "Default", IGNORE_RAYCAST = "Ignore Raycast",
                                      TERRAIN = "Terrain", VEHICLES = "Vehicles", ITEMS = "Items",
                                      WATER = "Water", TRANSPARENTFX = "TransparentFX", BORDER = "Border";

    // The name is looked up on every call, so comparing many objects with one layer repeats that
    // lookup.
    static bool IsEqual(int layer, std::string_view name) { return layer == engine::LayerByName(name); }
    static bool IsEqual(const engine::SceneObject& object, std::string_view name) {
        return IsEqual(object.Layer(), name);
    }
};

struct Tag {
    static constexpr std::string_view FRIEND = "Friend", ENEMY = "Enemy", CRIT_ZONE = "CritZone";
};

}  // namespace Vequor::Constants
