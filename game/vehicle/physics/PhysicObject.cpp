/*
 * Passes one call on to a whole set of vehicle parts, in the order of the span. The pointers are
 * used unchecked, so none may be null.
 */
#include "game/vehicle/physics/PhysicObject.h"

ENGINE_MEMBERS(VQ::Physics::PhysicObject, engine::Component) {}

namespace VQ::Physics::PhysicObjectExtensions {

void CalcAll(std::span<IPhysicObject* const> objects) {
    for (IPhysicObject* object : objects)
        object->Calculate();
}

void UpdateAll(std::span<IPhysicObject* const> objects, float deltaTime) {
    for (IPhysicObject* object : objects)
        object->UpdateView(deltaTime);
}

void ResetAll(std::span<IPhysicObject* const> objects) {
    for (IPhysicObject* object : objects)
        object->ResetObject();
}

}  // namespace VQ::Physics::PhysicObjectExtensions
