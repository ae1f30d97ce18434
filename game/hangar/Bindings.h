// The services of the hangar. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
struct PoolSettings;
}  // namespace engine

// --- For the whole run
/// What the layers below see of the hangar.
void BindHangarPorts(engine::Container& container);
void BindMatchmakers(engine::Container& container);

// --- In the hangar
void BindHangar(engine::Container& container);
void BindMapSelection(engine::Container& container, const engine::PoolSettings& pool);
void BindNotifications(engine::Container& container);
