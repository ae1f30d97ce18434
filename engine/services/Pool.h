// Copies of a template that are used again and again: map items, rows.
#pragma once

#include <climits>
#include <memory>
#include <vector>

#include "engine/base/Fields.h"
#include "engine/content/Template.h"

namespace engine {

class Container;

ENGINE_ENUM(PoolGrowth, OneAtATime, Double, None)

struct PoolSettings {
    ENGINE_RECORD(PoolSettings)
    int initialSize = 0;
    int maxSize = INT_MAX;  // of idle ones; more are destroyed when they come back
    /// When none is idle: one more, as many more as there are, or an Error.
    PoolGrowth growth = PoolGrowth::OneAtATime;
};

/// Idle copies are inactive and stand below the object of the scope that gives them their services.
class ObjectPool {
public:
    ObjectPool(Container& scope, std::shared_ptr<Template> prototype, const PoolSettings& settings = {});

    /// An active copy at the end of that parent's children, with its local place.
    SceneObject& Spawn(SceneObject& parent);
    void Despawn(SceneObject& object);

private:
    void Make(int count);

    Container& scope;
    const std::shared_ptr<Template> prototype;
    const PoolSettings settings;
    std::vector<Handle<SceneObject>> idle;
    int made = 0;
};

/// The same by the component on the template's top.
template <class T>
class ComponentPool {
public:
    ComponentPool(Container& scope, const TemplateOf<T>& prototype, const PoolSettings& settings = {})
        : objects(scope, prototype.Asset(), settings) {}

    T& Spawn(SceneObject& parent) { return *objects.Spawn(parent).Get<T>(); }
    void Despawn(T& item) { objects.Despawn(item.GetObject()); }

private:
    ObjectPool objects;
};

}  // namespace engine
