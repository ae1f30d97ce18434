// Internal: the enabled renderers, cameras, lights and LOD groups.
#pragma once

#include <algorithm>
#include <vector>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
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
    /// Swap-and-pop; the order does not matter.
    template <class T>
    static void Remove(std::vector<T*>& list, T* item) {
        const auto at = std::find(list.begin(), list.end(), item);
        if (at == list.end()) return;
        *at = list.back();
        list.pop_back();
    }
};

}  // namespace engine
