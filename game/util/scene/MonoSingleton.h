#pragma once

#include "engine/base/Log.h"
#include "engine/scene/World.h"

/// Base of singleton components: `class CallbackPool : public MonoSingleton<CallbackPool>`, declared with
/// ENGINE_MEMBERS(CallbackPool, engine::Component).
template <class T>
class MonoSingleton : public engine::Component {
public:
    /// The first one created, else one found in the loaded scenes, else a new one on its own object. Null only during
    /// shutdown.
    static T* Instance() {
        const engine::World& world = engine::World::Current();
        if (known || world.IsQuitting()) return known.Get();
        T* found = world.Find<T>();
        if (!found) {
            const std::string& name = T::Class().name;
            engine::LogInfo("No instance of {0}, a temporary one is created.", name);
            // It registers itself in OnCreate.
            found = &engine::SceneObject::Create("Temp Instance of " + name).template Add<T>();
        }
        Take(*found);
        return found;
    }

protected:
    /// Called once, when this becomes the instance.
    virtual void Init() {}
    void OnCreate() override { Take(static_cast<T&>(*this)); }

private:
    static void Take(T& component) {
        if (known) return;
        known = component;
        static_cast<MonoSingleton&>(component).Init();
    }

    inline static engine::Handle<T> known;
};
