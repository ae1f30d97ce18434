#pragma once

#include <optional>

#include "engine/content/Content.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"

/// The whole game without a window. The caller, Main or a test, steps its world.
class Application {
public:
    /// Does not start anything.
    Application();
    /// Unloads all scenes, then destroys the services.
    ~Application();

    /// Creates the services and starts loading. `extra` binds more services after the game's own.
    void Start(const engine::ExtraBindings& extra = {});
    /// Only the first half: enough to show a message.
    void StartServices(const engine::ExtraBindings& extra = {});

    engine::World& World() { return *world; }
    engine::Container& Services() { return services; }

private:
    engine::Container services;
    engine::Content content;
    std::optional<engine::World> world;
    engine::RoomClient rooms;
};
