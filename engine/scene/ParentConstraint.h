// Follows other objects without being their child.
#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace engine {

/// Copies the weighted average position and rotation of its sources each frame, after they have moved.
/// Destroyed sources are ignored; without any the object stays where it is.
class ParentConstraint : public Component {
    ENGINE_CLASS(ParentConstraint)
public:
    struct Source {
        ENGINE_RECORD(Source)
        Handle<SceneObject> object;
        float weight = 1;
        Vector3 offset;  // in the space of that object
    };
    std::vector<Source> sources;

    /// Follows at once, as it does in each frame.
    void Apply();

protected:
    void OnLateFrame() override { Apply(); }
};

}  // namespace engine
