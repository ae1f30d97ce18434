// Components with their stored fields set, for tests that need no template.
#pragma once

#include <functional>

#include "engine/base/Members.h"
#include "engine/scene/SceneObject.h"

/// Sets a stored field as content would.
template <class T>
void SetField(engine::Component& component, std::string_view name, T value) {
    *static_cast<T*>(component.GetClass().Field(name)->In(static_cast<engine::Object*>(&component))) = value;
}

template <class T>
T& AddPrepared(engine::SceneObject& object, const std::function<void(engine::Component&)>& prepare) {
    return static_cast<T&>(object.Add(T::Class(), prepare));
}
