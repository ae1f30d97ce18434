#include "engine/services/Pool.h"

#include <algorithm>

#include "engine/services/Container.h"

ENGINE_MEMBERS(engine::PoolSettings) {
    members.Field("initialSize", &engine::PoolSettings::initialSize);
    members.Field("maxSize", &engine::PoolSettings::maxSize);
    members.Field("growth", &engine::PoolSettings::growth);
}

namespace engine {

ObjectPool::ObjectPool(Container& scope, std::shared_ptr<Template> prototype, const PoolSettings& settings)
    : scope(scope), prototype(std::move(prototype)), settings(settings) {
    Make(settings.initialSize);
}

void ObjectPool::Make(int count) {
    for (int i = 0; i < count; ++i) {
        NewTree tree = prototype->Copy();
        tree.Root().SetActive(false);
        idle.emplace_back(scope.Place(std::move(tree), &scope.GetObject()));
        ++made;
    }
}

SceneObject& ObjectPool::Spawn(SceneObject& parent) {
    std::erase(idle, nullptr);  // they may have been destroyed meanwhile
    if (idle.empty()) {
        if (settings.growth == PoolGrowth::None)
            throw Error("the pool of " + prototype->Path() + " is empty");
        Make(settings.growth == PoolGrowth::Double ? std::max(made, 1) : 1);
    }
    SceneObject& object = *idle.back();
    idle.pop_back();
    object.SetParent(&parent, KeepTransform::Local);
    object.SetActive(true);
    return object;
}

void ObjectPool::Despawn(SceneObject& object) {
    if (std::find(idle.begin(), idle.end(), &object) != idle.end())
        throw Error(object.Label() + " came back to its pool twice");
    if (static_cast<int>(idle.size()) >= settings.maxSize) {
        --made;
        object.Destroy();
        return;
    }
    object.SetActive(false);
    object.SetParent(&scope.GetObject(), KeepTransform::Local);
    idle.emplace_back(object);
}

}  // namespace engine
