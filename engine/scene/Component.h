// What makes a scene object do something.
#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/Members.h"
#include "engine/scene/Routine.h"

namespace engine {

class Collider;
struct Collision;
class SceneObject;
class Waiter;

/// A part of a scene object. The frame loop calls the hooks that a class overrides; a hook that fails is
/// logged, and the others still run. Constructors only set defaults: fields and services arrive afterwards,
/// and before the first hook.
class Component : public Object {
    ENGINE_CLASS(Component)
public:
    using Hook = void (Component::*)();

    ~Component() override;

    /// The object this belongs to, from just after the constructor until the end.
    SceneObject& GetObject() const { return *object; }
    std::string Label() const override;  // "/Root/Body:Gun"

    /// Its own switch: stops the hooks of steps and frames, not routines, delayed calls or handlers.
    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool on);
    /// Whether it is enabled and its object active in the tree.
    bool IsRunning() const { return running; }

    /// Takes it off its object at the end of the frame, or within the call.
    void Destroy();
    void DestroyNow();

    /// Runs a routine up to its first wait and goes on with it each frame. It ends with this component, and
    /// when the object is switched off; on an inactive object it is refused with a logged error.
    RoutineHandle StartRoutine(Routine routine);
    void StopAllRoutines();

    /// Calls that go on while the object is inactive and end with this component. Seconds of game time; a
    /// first delay of 0 calls in the next frame. After a pause a repeating call comes once, not in a burst.
    void CallLater(const Delegate<void()>& call, float seconds);
    void CallEvery(const Delegate<void()>& call, float firstSeconds, float interval);
    void CancelCall(const Delegate<void()>& call);
    void CancelAllCalls();
    bool IsCallScheduled(const Delegate<void()>& call) const;

    /// Runs something of this component for the engine. When it fails, that is logged under its name.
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
    /// Once, at the first time the object is active in the tree; services are there. Parents first, and all
    /// of a tree before the first OnEnable.
    virtual void OnCreate() {}
    /// Each time the object becomes active in the tree while this is enabled, or this is enabled; and back.
    virtual void OnEnable() {}
    virtual void OnDisable() {}
    /// Once, before the first physics step or frame in which it runs.
    virtual void OnStart() {}
    virtual void OnPhysicsStep() {}
    virtual void OnFrame() {}
    /// After all OnFrame and the waiting routines of this frame.
    virtual void OnLateFrame() {}
    /// Once, if OnCreate ran; the object's subtree still stands.
    virtual void OnDestroy() {}
    /// Children of the object came, left or changed their order. Also while the object is inactive.
    virtual void OnChildrenChanged() {}

    /// The application: sent to the back or brought to the front, in or out of focus, about to end.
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
    Waiter* waiters = nullptr;  // its routines and planned calls, newest first
    int hookIndices[3] = {-1, -1, -1};
    bool enabled = true;
    bool created = false;    // OnCreate ran
    bool running = false;    // between OnEnable and OnDisable
    bool started = false;    // OnStart ran
    bool destroyed = false;  // Destroy was called
    bool ended = false;      // its last hooks run, or did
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
