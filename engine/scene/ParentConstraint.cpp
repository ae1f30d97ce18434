/*
 * Blends the poses of the existing sources with a positive weight in a single pass and gives the
 * result to the constrained object.
 */
#include "engine/scene/ParentConstraint.h"

namespace engine {

void ParentConstraint::Apply() {
    float totalWeight = 0;
    Vector3 position;
    Quaternion rotation;
    for (const Source& source : sources) {
        const SceneObject* object = source.object.Get();
        if (!object || source.weight <= 0) continue;
        totalWeight += source.weight;
        // Keeps a running average: weights 1 and 3 at x = 0 and 8 have the shares 1 and 0.75,
        // which gives x = 6. The first share is 1 and so replaces the initial values.
        const float share = source.weight / totalWeight;  // of all so far
        position = Lerp(position, object->PointToWorld(source.offset), share);
        rotation = Slerp(rotation, object->Rotation(), share);
    }
    if (totalWeight > 0) GetObject().SetPose(position, rotation);
}

}  // namespace engine

ENGINE_MEMBERS(engine::ParentConstraint::Source) {
    members.Field("object", &Source::object);
    members.Field("weight", &Source::weight);
    members.Field("offset", &Source::offset);
}
ENGINE_MEMBERS(engine::ParentConstraint, engine::Component) {
    members.Field("sources", &ParentConstraint::sources);
}
