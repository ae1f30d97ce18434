// Components give scene objects their behaviour.
#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/Members.h"
#include "engine/scene/Routine.h"

namespace engine {

class Collider;
struct Collision;
class SceneObject;
class Waiter;

/// A part of a scene object. The frame loop calls the hooks that a class overrides; a hook that throws is
/// logged, and the others still run. Constructors only set defaults: fields are deserialized and services
/// injected afterwards, before the first hook.
class Component : public Object {
    ENGINE_CLASS(Component)
public:
    using Hook = void (Component::*)();
    using TriggerHook = void (Component::*)(Collider&);
    using CollisionHook = void (Component::*)(const Collision&);

    ~Component() override;

    /// The object this belongs to, from just after the constructor until the end.
    SceneObject& GetObject() const { return *object; }
    std::string Label() const override;  // "/Root/Body:Gun"

    /// Disabling stops the physics and frame hooks, but not routines, delayed calls or handlers.
    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool on);
    /// Whether it is enabled and its object active in the tree.
    bool IsRunning() const { return running; }

    /// Removes it from its object at the end of the frame (Destroy), or immediately (DestroyNow).
    void Destroy();
    void DestroyNow();

    /// Runs a routine up to its first wait and resumes it from the frame loop. It ends when this component is
    /// destroyed or its object deactivated; on an inactive object it is refused with a logged error.
    RoutineHandle StartRoutine(Routine routine);
    void StopAllRoutines();

    /// Scheduled calls, in seconds of game time. They keep running while the object is inactive and end with
    /// this component. A first delay of 0 calls in the next frame. After a pause a repeating call fires once,
    /// not in a burst.
    void CallLater(const Delegate<void()>& call, float seconds);
    void CallEvery(const Delegate<void()>& call, float firstSeconds, float interval);
    void CancelCall(const Delegate<void()>& call);
    void CancelAllCalls();
    bool IsCallScheduled(const Delegate<void()>& call) const;

    /// Runs `action` and logs any exception under this component's name.
    template <class Action>
    void Guard(const char* name, Action action) const;

    /// Contacts of this object's colliders and, for a body's object, of all colliders of the body.
    virtual void OnTriggerEnter(Collider& /*other*/) {}
    virtual void OnTriggerStay(Collider& /*other*/) {}
    virtual void OnTriggerLeave(Collider& /*other*/) {}
    virtual void OnCollisionEnter(const Collision& /*collision*/) {}
    virtual void OnCollisionStay(const Collision& /*collision*/) {}
    virtual void OnCollisionLeave(const Collision& /*collision*/) {}
    /// The joint of this object broke under that force.
    virtual void OnJointBreak(float /*force*/) {}
    /// The object's renderer came into the view of any camera, or left the last one's.
    virtual void OnVisible() {}
    virtual void OnInvisible() {}

protected:
    /// Called once, when the object first becomes active in the tree; services are injected by then. Parents
    /// come first, and a whole tree is created before its first OnEnable.
    virtual void OnCreate() {}
    /// Called whenever the component starts or stops running (see IsRunning).
    virtual void OnEnable() {}
    virtual void OnDisable() {}
    /// Once, before the first physics step or frame in which it runs.
    virtual void OnStart() {}
    virtual void OnPhysicsStep() {}
    virtual void OnFrame() {}
    /// After all OnFrame and the waiting routines of this frame.
    virtual void OnLateFrame() {}
    /// Once, if OnCreate ran; the object's subtree still exists.
    virtual void OnDestroy() {}
    /// Children were added, removed or reordered. Also called while the object is inactive.
    virtual void OnChildrenChanged() {}

    /// Application events: moved to the background or foreground, focus changed, about to quit.
    virtual void OnPause(bool /*paused*/) {}
    virtual void OnFocus(bool /*focused*/) {}
    virtual void OnQuit() {}

private:
    friend class FrameLoop;
    friend class HookList;
    friend class SceneObject;
    friend class Waiter;
    friend class World;

    void LogFailure(const char* hook) const;
    void Create();
    void UpdateRunning();
    void End();

    SceneObject* object = nullptr;
    Waiter* waiters = nullptr;  // its routines and scheduled calls, newest first
    int hookIndices[3] = {-1, -1, -1};
    bool enabled = true;
    bool created = false;    // OnCreate ran
    bool running = false;    // between OnEnable and OnDisable
    bool started = false;    // OnStart ran
    bool destroyed = false;  // Destroy was called
    bool ended = false;      // its teardown hooks are running or have run
};

template <class Action>
void Component::Guard(const char* name, Action action) const {
    try {
        action();
    } catch (...) {
        LogFailure(name);
    }
}

}  // namespace engine
