#pragma once

#include "engine/base/Math.h"
#include "engine/base/Value.h"

namespace engine {
class Container;
class Template;
}  // namespace engine
class VehicleController;

/// Makes vehicles, each with a service scope of its own (see VehicleBattleInstaller).
class VehicleFactory {
public:
    explicit VehicleFactory(engine::Container& scope) : scope(scope) {}

    /// `payload` is the spawn payload as it came over the network. An engine::Error for a template that is no
    /// networked vehicle.
    VehicleController& Create(const engine::Template& model, engine::Vector3 spawnPosition,
                              engine::Quaternion spawnRotation, int viewId, engine::Value payload,
                              bool isBot) const;

private:
    engine::Container& scope;
};
