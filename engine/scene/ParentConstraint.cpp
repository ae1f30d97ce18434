#include "engine/scene/ParentConstraint.h"

namespace engine {

void ParentConstraint::Apply() {
    float counted = 0;
    Vector3 place;
    Quaternion rotation;
    for (const Source& source : sources) {
        const SceneObject* object = source.object.Get();
        if (!object || source.weight <= 0) continue;
        counted += source.weight;
        const float share = source.weight / counted;  // of all so far
        place = Lerp(place, object->PointToWorld(source.offset), share);
        rotation = Slerp(rotation, object->Rotation(), share);
    }
    if (counted > 0) GetObject().SetPose(place, rotation);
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
