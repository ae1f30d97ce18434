#pragma once

#include <vector>

#include "engine/scene/Component.h"

/// Colours its object red while any collider touches it, and grey otherwise.
class CollisionSignalizer : public engine::Component {
    ENGINE_CLASS(CollisionSignalizer)
public:
    void OnCollisionEnter(const engine::Collision& collision) override;
    void OnCollisionLeave(const engine::Collision& collision) override;

private:
    void ShowContacts();

    std::vector<engine::Handle<engine::Collider>> colliders;
};
