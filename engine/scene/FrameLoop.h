// The state of the frame loop. Internal to engine/scene.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/scene/WorkerPool.h"
#include "engine/scene/World.h"

namespace engine {

/// Something that the frame loop resumes: a started routine or task, a scheduled call, a timer.
class Waiter : public Object {
public:
    /// It ends with `owner`, or with the World when that is null, and is freed then.
    explicit Waiter(Component* owner);
    /// Its wait is over.
    virtual void Wake() = 0;
    virtual bool IsRoutine() const { return false; }
    /// Invalidates its handles; the memory is freed at the end of the frame.
    virtual void End();
    /// The next older one of the same owner.
    Waiter* Older() const { return older; }

protected:
    Component* const owner;

private:
    Waiter*& Newest() const;

    Waiter *newer = nullptr, *older = nullptr;
};

/// A min-heap of waiters by due time.
class TimerQueue {
public:
    void Add(double time, Waiter& waiter);
    /// Moves the waiters that are due at `now` to `due`.
    void TakeDue(double now, std::vector<Handle<Waiter>>& due);

private:
    struct Entry {
        double time;
        std::uint64_t number;  // insertion order, to break ties
        Handle<Waiter> waiter;
        bool operator<(const Entry& other) const {
            return time != other.time ? time > other.time : number > other.number;
        }
    };
    std::vector<Entry> heap;
    std::uint64_t added = 0;
    std::size_t compactAt = 64;
};

/// The components that one kind of hook is called on, in the order in which they were enabled.
class HookList {
public:
    explicit HookList(int kind) : kind(kind) {}
    void Add(Component& component);
    void Remove(Component& component);
    template <Component::Hook hook>
    void Call(const char* name);

private:
    void Compact();
    const int kind;  // index into Component::hookIndices
    std::vector<Component*> components;
    bool hasGaps = false;
};

class FrameLoop {
public:
    /// That of the current World; throws when there is none.
    static FrameLoop& Current();

    void Step(double seconds);
    /// Destroys all objects and waiters.
    void End();

    // --- Scenes and objects
    /// Runs the enable and disable hooks of `changed` from that index on, and pops those entries.
    void RunHooks(std::size_t firstChanged);
    void AddHooks(Component& component);
    void RemoveHooks(Component& component);
    void WakeScene(Scene& scene);
    void EndScene(Scene& scene);
    /// Runs a hook on every component that is active in the tree.
    void NotifyAll(const char* hook, const std::function<void(Component&)>& notify);
    /// Frees it at the end of the frame, when none of its code can be running any more.
    static void Free(std::unique_ptr<Object> ended);

    bool quitting = false, changingScene = false;
    std::vector<std::unique_ptr<Scene>> scenes;  // the first holds what is kept across scene changes
    Scene* activeScene = nullptr;
    std::vector<Handle<Component>> changed;  // a stack, since hooks may activate other objects
    std::vector<Handle<Component>> unstarted;
    std::vector<Handle<SceneObject>> objectsToDestroy;
    std::vector<Handle<Component>> componentsToDestroy;
    HookList physicsHooks{0}, frameHooks{1}, lateHooks{2};
    Event<> stages[static_cast<int>(FrameStage::Draw) + 1];  // by FrameStage

    // --- Clocks
    static constexpr double kStepTime = 0.02;
    double time = 0, realTime = 0, sceneLoadedAt = 0;
    float delta = 0, unscaledDelta = 0, smoothDelta = 0, timeScale = 1;
    std::int64_t frames = 0, physicsSteps = 0;
    bool inFrame = false;

    // --- Waiters
    std::vector<Handle<Waiter>> nextFrame, nextPhysicsStep, endOfFrame;
    std::vector<Handle<Waiter>> ready;  // what they awaited has ended; they resume with the routines
    TimerQueue gameTimes, realTimes;
    /// After that much game time; 0 or less is in the next frame.
    void WakeAfter(float seconds, Waiter& waiter);
    Waiter* ownerless = nullptr;  // tasks and timers, newest first

    WorkerPool workers;

    /// Runs the teardown hooks of objects or components, including those added by such hooks.
    template <class List>
    static void EndAll(const List& list) {
        for (bool all = false; !all;) {
            all = true;
            for (std::size_t i = 0; i < list.size(); ++i) {
                if (list[i]->ended) continue;
                all = false;
                list[i]->End();
            }
        }
    }

private:
    void Notify(FrameStage stage) { stages[static_cast<int>(stage)](); }
    void RunStartHooks();
    void RunPhysicsSteps();
    void Wake(std::vector<Handle<Waiter>>& waiters);
    void WakeReady();
    void DestroyPending();
    void FreeMemory();

    std::vector<Handle<Waiter>> frameWaits, woken;
    std::vector<std::unique_ptr<Object>> ended;
};

}  // namespace engine
