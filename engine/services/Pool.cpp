/*
 * Keeps inactive copies of a template in `idle`, from which Spawn takes the last one, growing the
 * pool when none is left, and to which Despawn returns them.
 */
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
    Grow(settings.initialSize);
}

void ObjectPool::Grow(int count) {
    for (int i = 0; i < count; ++i) {
        NewTree tree = prototype->Copy();
        // Switched off before it is placed, so that it enters the scene inactive.
        tree.Root().SetActive(false);
        idle.emplace_back(scope.Place(std::move(tree), &scope.GetObject()));
        ++size;
    }
}

SceneObject& ObjectPool::Spawn(SceneObject& parent) {
    std::erase(idle, nullptr);  // they may have been destroyed meanwhile
    if (idle.empty()) {
        if (settings.growth == PoolGrowth::None)
            throw Error("the pool of " + prototype->Path() + " is empty");
        // With `Double`, a pool of 4 that are all in use gets 4 more, one of which is handed out
        // at once. A pool of size 0 gets 1.
        Grow(settings.growth == PoolGrowth::Double ? std::max(size, 1) : 1);
    }
    SceneObject& object = *idle.back();
    idle.pop_back();
    // Moved while still inactive, so that it becomes active under its new parent.
    object.SetParent(&parent, KeepTransform::Local);
    object.SetActive(true);
    return object;
}

void ObjectPool::Despawn(SceneObject& object) {
    if (std::find(idle.begin(), idle.end(), &object) != idle.end())
        throw Error(object.Label() + " was despawned twice");
    // With a `maxSize` of 2, an instance that comes back while 2 are idle is destroyed.
    if (static_cast<int>(idle.size()) >= settings.maxSize) {
        --size;
        object.Destroy();
        return;
    }
    object.SetActive(false);
    object.SetParent(&scope.GetObject(), KeepTransform::Local);
    idle.emplace_back(object);
}

}  // namespace engine
