// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include <memory>

#include "engine/base/Value.h"
#include "engine/scene/Component.h"
#include "game/ports/IVehicleController.h"

namespace engine {
class Container;
class Template;
}  // namespace engine

/// A vehicle in battle. So far it only stands there.
class VehicleController : public engine::Component, public IVehicleController {
    ENGINE_CLASS(VehicleController)
public:
    /// Makes vehicles that have services of their own.
    class Factory {
    public:
        explicit Factory(engine::Container& scope) : scope(scope) {}
        VehicleController& Create(const engine::Template& model, engine::Vector3 spawnPosition,
                                  engine::Quaternion spawnRotation, int playerId, engine::Value data,
                                  bool isBot) const;

    private:
        engine::Container& scope;
    };

    int PlayerId() const { return playerId; }
    const class IConsumableInfoModel* SuperWeaponInfoModel() const { return nullptr; }
    int Armor() const override { return 0; }
    float Odometer() const override { return 0; }

    int playerId = 0;
    engine::Value data;  // what its player sent with it
    bool isBot = false;
};
