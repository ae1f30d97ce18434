#pragma once

#include "engine/scene/Component.h"

/// On a trigger below the map: a vehicle that falls into it is put back on a spawn point, with the armour it had.
class TankUnderground : public engine::Component {
    ENGINE_CLASS(TankUnderground)
public:
    void OnTriggerEnter(engine::Collider& other) override;
};
