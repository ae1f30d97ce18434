#pragma once

#include <map>
#include <memory>

#include "engine/services/Pool.h"

/// What can be filled anew from its template whenever it is used again.
class IReinitializable {
public:
    virtual ~IReinitializable() = default;
    virtual void Initialize(const std::shared_ptr<engine::Template>& model) = 0;
};

/// A pool for each template that is asked for. T is the IReinitializable component on the templates' tops.
template <class T>
class MultiTemplatePool {
public:
    MultiTemplatePool(const engine::PoolSettings& settings, engine::Container& scope)
        : settings(settings), scope(scope) {}

    /// An item of that template at the end of the parent's children, with its local place.
    T& Spawn(const engine::TemplateOf<T>& model, engine::SceneObject& parent) {
        T& item = pools.try_emplace(model.Asset(), scope, model, settings).first->second.Spawn(parent);
        item.Initialize(model.Asset());
        return item;
    }
    /// An Error when nothing of that template was ever taken.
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
