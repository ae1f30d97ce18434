#pragma once

#include "engine/scene/World.h"

/// A world in which content is prepared instead of played: a packing step makes one, builds a scene in it and stores
/// what its components have baked. Components that bake ask IsActive.
class AuthoringScope {
public:
    AuthoringScope() { isActive = true; }
    ~AuthoringScope() { isActive = false; }
    static bool IsActive() { return isActive; }

private:
    static inline bool isActive = false;
    engine::World world;
};
