#pragma once

#include <map>
#include <memory>

#include "engine/services/Pool.h"

/// A pooled component that is reinitialized from its template on each reuse.
class IReinitializable {
public:
    virtual ~IReinitializable() = default;
    virtual void Initialize(const std::shared_ptr<engine::Template>& model) = 0;
};

/// One pool per template. T is the IReinitializable component on the templates' roots.
template <class T>
class MultiTemplatePool {
public:
    MultiTemplatePool(const engine::PoolSettings& settings, engine::Container& scope)
        : settings(settings), scope(scope) {}

    /// An instance of that template as the parent's last child, keeping its local transform.
    T& Spawn(const engine::TemplateOf<T>& model, engine::SceneObject& parent) {
        T& item = pools.try_emplace(model.Asset(), scope, model, settings).first->second.Spawn(parent);
        item.Initialize(model.Asset());
        return item;
    }
    /// Throws when that template was never spawned.
    void Despawn(const engine::TemplateOf<T>& model, T& item) {
        const auto pool = pools.find(model.Asset());
        if (pool == pools.end()) throw engine::Error("there is no pool of " + model.Asset()->Path());
        pool->second.Despawn(item);
    }

private:
    const engine::PoolSettings settings;
    engine::Container& scope;
    std::map<std::shared_ptr<engine::Template>, engine::ComponentPool<T>> pools;
};
