#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

/// Scene objects that content lists, such as those that one state shows.
using ObjectList = std::vector<engine::Handle<engine::SceneObject>>;

/// Skips those that are unset or gone.
inline void SetAllActive(const ObjectList& objects, bool active) {
    for (const auto& object : objects) {
        if (object) object->SetActive(active);
    }
}
