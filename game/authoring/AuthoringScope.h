#pragma once

#include <string>

#include "engine/scene/World.h"

namespace engine {
class PackSource;
}

/// A world in which content is prepared instead of played: a packing step makes one, builds a scene in it and stores
/// what its components have baked. Components that bake ask IsActive.
class AuthoringScope {
public:
    AuthoringScope() { isActive = true; }
    ~AuthoringScope() { isActive = false; }
    static bool IsActive() { return isActive; }

    /// Adds a terrain's model recipe as a static object with a renderer and a collider, to project things onto.
    void AddGround(engine::PackSource& source, const std::string& modelFile);

private:
    static inline bool isActive = false;
    engine::World world;
};
