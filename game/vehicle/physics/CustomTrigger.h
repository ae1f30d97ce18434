#pragma once

#include "engine/base/ActionList.h"
#include "engine/scene/Component.h"

namespace VQ::Physics {

/// Raises an event of its template when a collider enters its trigger.
class CustomTrigger : public engine::Component {
    ENGINE_CLASS(CustomTrigger)
public:
    void OnTriggerEnter(engine::Collider& other) override;

    engine::ActionList<> onTriggerEnter;

private:
    bool destroy = false;  // only once
    bool isSpent = false;
};

}  // namespace VQ::Physics
