// Searching and modifying the scene graph.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Text.h"
#include "engine/scene/Layers.h"
#include "engine/scene/World.h"

namespace TransformExtensions {

using engine::SceneObject;

// --- Searches; inactive objects count where nothing else is said
/// The object and its descendants, parents first.
std::vector<SceneObject*> GetAllChildrenRecursively(SceneObject& object);
/// From its parent up to the root.
std::vector<SceneObject*> GetAllParentsRecursively(const SceneObject& object);
/// A direct child, also by a path "Body/Turret"; else the first one at any depth, asking each child in turn.
SceneObject* FindInHierarchy(const SceneObject& object, std::string_view name);
/// All objects in the subtree with that name, or containing it.
std::vector<SceneObject*> FindChildsInHierarchy(SceneObject& object, std::string_view name);
std::vector<SceneObject*> FindChildsInHierarchyContains(SceneObject& object, std::string_view pattern);
SceneObject* FindInParents(const SceneObject& object, std::string_view name);
/// The object itself or one below; only active ones.
SceneObject* FindRecursive(SceneObject& object, std::string_view name);
/// The components in the subtree, skipping the branches of children with these names (case-insensitive).
template <class T>
std::vector<T*> GetRecursiveElementsExceptChildrenOf(const SceneObject& object,
                                                     const std::vector<std::string>& excludedElements) {
    std::vector<T*> found = object.GetAll<T>();
    for (const SceneObject* child : object.Children()) {
        const auto isExcluded = [&](const std::string& name) {
            return engine::EqualsIgnoreCase(name, child->Name());
        };
        if (std::any_of(excludedElements.begin(), excludedElements.end(), isExcluded)) continue;
        const auto below = GetRecursiveElementsExceptChildrenOf<T>(*child, excludedElements);
        found.insert(found.end(), below.begin(), below.end());
    }
    return found;
}

// --- Changes
/// Orders the children by name, and theirs too; with `byFolding` those that have children come first.
void SortRecursively(SceneObject& object, bool byFolding, bool ascending);
inline void DestroyChildren(SceneObject& object) {
    object.DestroyChildren();
}
/// Removes it immediately; false when there is none.
template <class T>
bool RemoveComponent(SceneObject& object) {
    T* const found = object.Get<T>();
    if (found) found->DestroyNow();
    return found != nullptr;
}

// --- Place
/// One component of its world position, its local position, or the Euler angles of its world rotation.
void SetX(SceneObject& object, float value);
void SetY(SceneObject& object, float value);
void SetZ(SceneObject& object, float value);
void SetLocalX(SceneObject& object, float value);
void SetLocalY(SceneObject& object, float value);
void SetLocalZ(SceneObject& object, float value);
void SetEulerAngleX(SceneObject& object, float value);
void SetEulerAngleY(SceneObject& object, float value);
void SetEulerAngleZ(SceneObject& object, float value);
/// The point that far ahead of it.
inline engine::Vector3 GetForwardPosition(const SceneObject& object, float distance) {
    return object.Position() + object.Forward() * distance;
}
/// Its rotation with one angle, axis 0 to 2, of the direction towards the target.
engine::Quaternion GetLookRotation(const SceneObject& object, engine::Vector3 targetPosition, int axis);
/// Resets position, rotation and scale, in its parent's space or in the world.
void Reset(SceneObject& object, bool local);
void ResetPosition(SceneObject& object, bool local);
void ResetRotation(SceneObject& object, bool local);

}  // namespace TransformExtensions

namespace SceneObjectExtensions {

template <class T>
T& GetOrAddComponent(engine::SceneObject& object) {
    T* const found = object.Get<T>();
    return found ? *found : object.Add<T>();
}
template <class T>
T& GetOrAddComponent(const engine::Component& component) {
    return GetOrAddComponent<T>(component.GetObject());
}
/// All but those of exactly these classes.
void RemoveComponents(engine::SceneObject& object,
                      std::initializer_list<const engine::ClassInfo*> ignore = {});

}  // namespace SceneObjectExtensions

namespace LayerMaskExtensions {

inline bool Contains(engine::LayerMask mask, int layer) {
    return mask.Has(layer);
}
/// The active ones in all scenes whose objects lie on these layers.
template <class T>
std::vector<T*> GetComponents(engine::LayerMask mask, const std::vector<T*>& excludes = {}) {
    std::vector<T*> found = engine::World::Current().FindAll<T>();
    std::erase_if(found, [&](T* component) {
        return !mask.Has(component->GetObject().Layer()) ||
               std::find(excludes.begin(), excludes.end(), component) != excludes.end();
    });
    return found;
}

}  // namespace LayerMaskExtensions

namespace ScriptExtensions {

/// Copies the stored fields to the object's component of that class, adding one if needed.
engine::Component& CopyComponent(engine::SceneObject& object, const engine::Component& component);

}  // namespace ScriptExtensions
