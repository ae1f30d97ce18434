// Internal: the enabled renderers, cameras, lights and LOD groups.
#pragma once

#include <algorithm>
#include <vector>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/LodGroup.h"
#include "engine/graphics/Renderer.h"

namespace engine {

/// Components enter when they are enabled and leave when they are disabled.
struct RenderList {
    std::vector<Renderer*> renderers;
    std::vector<Camera*> cameras;
    std::vector<Light*> lights;
    std::vector<LodGroup*> lodGroups;

    static RenderList& Get();

    template <class T>
    static void Add(std::vector<T*>& list, T* item) {
        list.push_back(item);
    }
    /// Swap-and-pop; the order does not matter. What leaves has usually entered last, like a shot's effects.
    template <class T>
    static void Remove(std::vector<T*>& list, T* item) {
        const auto at = std::find(list.rbegin(), list.rend(), item);
        if (at == list.rend()) return;
        *at = list.back();
        list.pop_back();
    }
};

}  // namespace engine
