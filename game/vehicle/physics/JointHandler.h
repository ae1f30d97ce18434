#pragma once

#include "engine/base/ActionList.h"
#include "engine/scene/Component.h"

/// Raises an event of its template when the joint of its object breaks.
class JointHandler : public engine::Component {
    ENGINE_CLASS(JointHandler)
public:
    void OnJointBreak(float) override { onJointBreak(); }

    engine::ActionList<> onJointBreak;
};
