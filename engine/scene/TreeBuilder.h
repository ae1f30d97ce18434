// Trees of scene objects before their hooks run. Content makes its copies, scenes and originals with this;
// game code uses SceneObject::Create and templates.
#pragma once

#include <string_view>

#include "engine/scene/SceneObject.h"

namespace engine {

class Scene;

struct TreeBuilder {
    /// A new object at the end of that parent's children. Without a parent it is the top of a tree that
    /// stands in no scene: no hook runs in it, look-ups in the world miss it, and the caller owns it.
    static SceneObject& Add(std::string_view name, SceneObject* parent);
    /// The same as the object's own Add, for a tree that stands in no scene.
    static Component& Add(SceneObject& object, const ClassInfo& componentClass);
    static void SetEnabled(Component& component, bool enabled);

    /// Puts a finished tree at the end of that parent's children, or to the roots of the active scene,
    /// without moving it there, and runs the creation and enable hooks of what is active, parents first.
    static void Place(SceneObject& top, SceneObject* parent);
    /// The same for a scene that World::ChangeScene is building, which runs the hooks later.
    static void Place(SceneObject& top, Scene& scene);
    /// Frees a tree that stands in no scene. None of its hooks run.
    static void Delete(SceneObject& top);
};

}  // namespace engine
