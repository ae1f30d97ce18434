// Follows other objects without being their child.
#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace engine {

/// Takes over place and rotation of its sources in each frame, after all have moved. With several it stands between them,
/// by their weights. A source that has gone no longer counts; without any the object stays where it is.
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
