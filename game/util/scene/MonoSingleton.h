#pragma once

#include "engine/base/Log.h"
#include "engine/scene/World.h"

/// The base of a component that there is one of: `class CallbackPool : public MonoSingleton<CallbackPool>`, declared
/// with ENGINE_MEMBERS(CallbackPool, engine::Component).
template <class T>
class MonoSingleton : public engine::Component {
public:
    /// The first one that woke, else one of the loaded scenes, else a new one on an object of its own. Null only while
    /// the application ends.
    static T* Instance() {
        const engine::World& world = engine::World::Current();
        if (known || world.IsQuitting()) return known.Get();
        T* found = world.Find<T>();
        if (!found) {
            const std::string& name = T::Class().name;
            engine::LogInfo("No instance of {0}, a temporary one is created.", name);
            // It takes its place when it wakes.
            found = &engine::SceneObject::Create("Temp Instance of " + name).template Add<T>();
        }
        Take(*found);
        return found;
    }

protected:
    /// Once for the instance, when it is first known.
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
