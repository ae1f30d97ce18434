#pragma once

#include <optional>

#include "engine/content/Content.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"

/// The whole game, without a window: whoever has one, or a test, steps its world.
class Application {
public:
    /// Nothing runs yet.
    Application();
    /// All scenes end, then the services.
    ~Application();

    /// Makes the services and begins to load. `extra` binds more services, after the game's own.
    void Start(const engine::ExtraBindings& extra = {});

    engine::World& World() { return *world; }
    engine::Container& Services() { return services; }

private:
    engine::Container services;
    engine::Content content;
    std::optional<engine::World> world;
    engine::RoomClient rooms;
};
