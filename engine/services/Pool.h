// Object pools of template instances: map items, rows.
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
    int maxSize = INT_MAX;  // of idle ones; more are destroyed when they are despawned
    /// What happens when none is idle: create one, double the pool, or throw.
    PoolGrowth growth = PoolGrowth::OneAtATime;
};

/// Idle instances are inactive children of the object of the scope that injects them.
class ObjectPool {
public:
    ObjectPool(Container& scope, std::shared_ptr<Template> prototype, const PoolSettings& settings = {});

    /// Returns an active instance as the last child of `parent`, keeping its local transform.
    SceneObject& Spawn(SceneObject& parent);
    void Despawn(SceneObject& object);

private:
    void Grow(int count);

    Container& scope;
    const std::shared_ptr<Template> prototype;
    const PoolSettings settings;
    std::vector<Handle<SceneObject>> idle;
    int size = 0;  // idle and in use
};

/// A pool addressed by the component on the template's root.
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
