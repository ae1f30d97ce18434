#pragma once

#include "engine/scene/SceneObject.h"

/// Lets a binding switch its own object on and off.
class ActivityStateHandler : public engine::Component {
    ENGINE_CLASS(ActivityStateHandler)
public:
    bool ObjectActivityState() const { return GetObject().IsActive(); }
    void SetObjectActivityState(bool active) { GetObject().SetActive(active); }
};
