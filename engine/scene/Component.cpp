/*
 * Carries a component through its life: creation, starting and stopping to run, routines and timed
 * calls, and the end. Whatever may change whether it runs goes through UpdateRunning, which
 * compares the new state with the old and calls the hooks on a change. Routines and scheduled
 * calls share one list of waiters, newest first, and End empties it after the last hook. Hooks run
 * inside Guard, so one that throws doesn't stop the steps behind it.
 */
#include "engine/scene/Component.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Strand.h"

ENGINE_MEMBERS(engine::Component) {
    members.Property("Enabled", &engine::Component::IsEnabled, &engine::Component::SetEnabled);
}

namespace engine {
namespace {

// A waiter that makes one delayed or repeating call for its owner, and is found again by comparing
// the delegate.
class ScheduledCall final : public Waiter {
public:
    ScheduledCall(Component& owner, const Delegate<void()>& call, float firstSeconds, float interval)
        : Waiter(&owner),
          call(call),
          interval(interval),
          due(FrameLoop::Current().time + std::max(firstSeconds, 0.0f)) {
        Schedule();
    }

    void Wake() override {
        // What comes next is settled before the call runs, so a repeating call can cancel itself:
        // it would otherwise be scheduled again afterwards.
        if (interval < 0) {
            End();
        } else {
            const double now = FrameLoop::Current().time;
            due += interval;
            // With an interval of 1, a call due at 5 that wakes at 8.3 is next due at 9.3, not at
            // 6.
            if (due <= now) due = now + interval;  // no catching up after a long frame
            Schedule();
        }
        owner->Guard("a scheduled call", [&] { call(); });
    }

    const Delegate<void()> call;

private:
    void Schedule() {
        FrameLoop& loop = FrameLoop::Current();
        // What is due already, as with a delay or interval of 0, waits for the next frame instead
        // of running in this one.
        if (due > loop.time)
            loop.gameTimes.Add(due, *this);
        else
            loop.nextFrame.emplace_back(*this);
    }

    const float interval;  // negative: only once
    double due;
};

ScheduledCall* FindCall(Waiter* newest, const Delegate<void()>& call) {
    for (Waiter* waiter = newest; waiter; waiter = waiter->Older()) {
        // The list holds routines too, and the cast passes over them.
        auto* scheduled = dynamic_cast<ScheduledCall*>(waiter);
        if (scheduled && scheduled->call == call) return scheduled;
    }
    return nullptr;
}

}  // namespace

Component::~Component() {
    while (waiters)
        waiters->End();
}

std::string Component::Label() const {
    return object->Path() + ":" + GetClass().name;
}

void Component::SetEnabled(bool on) {
    enabled = on;
    UpdateRunning();
}

void Component::Create() {
    if (created || ended) return;
    created = true;
    Guard("OnCreate", [&] { OnCreate(); });
}

void Component::UpdateRunning() {
    const bool run = enabled && created && object->activeInTree && !ended;
    if (run != running) {
        // Set before the hooks run, because a hook may call SetEnabled and come back here; it then
        // sees the state as it is now.
        running = run;
        FrameLoop& loop = FrameLoop::Current();
        if (run) {
            // Frame hooks are added directly only after OnStart has run; before that, the
            // component queues up for its start.
            if (started)
                loop.AddHooks(*this);
            else
                loop.unstarted.emplace_back(*this);
            Guard("OnEnable", [&] { OnEnable(); });
        } else {
            loop.RemoveHooks(*this);
            Guard("OnDisable", [&] { OnDisable(); });
        }
    }
    // Disabling alone leaves routines going, so this asks for the object and the end, not for
    // `run`.
    if (!object->activeInTree || ended) StopAllRoutines();
}

void Component::Destroy() {
    if (object->IsDetached()) return DestroyNow();
    if (destroyed) return;
    destroyed = true;
    FrameLoop::Current().componentsToDestroy.emplace_back(*this);
}

void Component::DestroyNow() {
    if (ended) return;
    End();
    InvalidateHandles();
    auto& siblings = object->components;
    const auto self = std::find_if(siblings.begin(), siblings.end(),
                                   [&](const auto& component) { return component.get() == this; });
    // Taken out before the erase, which would otherwise destroy this component while its own
    // method is running.
    std::unique_ptr<Component> memory = std::move(*self);
    siblings.erase(self);
    FrameLoop::Free(std::move(memory));
}

void Component::End() {
    if (ended) return;
    // Set first, so that UpdateRunning finds it can't run any more and calls OnDisable before
    // OnDestroy.
    destroyed = ended = true;
    UpdateRunning();
    if (created) Guard("OnDestroy", [&] { OnDestroy(); });
    // Comes last to catch calls that the hooks above have scheduled.
    while (waiters)
        waiters->End();
}

void Component::LogFailure(const char* hook) const {
    LogCurrentException((GetClass().name + " of " + object->Path() + ", " + hook).c_str());
}

RoutineHandle Component::StartRoutine(Routine routine) {
    if (!routine) throw Error("there is no routine to start");
    if (!object->activeInTree || ended) {
        LogError("{0}: {1} can't start {2}, its object is not active", object->Path(), GetClass().name,
                 routine.Name());
        return {};
    }
    return RoutineHandle(Strand::Start(std::move(routine), *this));
}

void Component::StopAllRoutines() {
    // One at a time from the newest: what a routine leaves behind may stop others, or start new ones.
    std::vector<Handle<Waiter>> routines;
    // Handles are gathered first because ending one routine can end others; those then test false
    // below and are skipped.
    for (Waiter* waiter = waiters; waiter; waiter = waiter->Older()) {
        if (waiter->IsRoutine()) routines.emplace_back(*waiter);
    }
    for (const auto& routine : routines) {
        if (routine) routine->End();
    }
}

void Component::CallLater(const Delegate<void()>& call, float seconds) {
    new ScheduledCall(*this, call, seconds, -1);
}
void Component::CallEvery(const Delegate<void()>& call, float firstSeconds, float interval) {
    // A negative interval would mean a single call, so it is raised to 0, which repeats every
    // frame.
    new ScheduledCall(*this, call, firstSeconds, std::max(interval, 0.0f));
}
void Component::CancelCall(const Delegate<void()>& call) {
    // The same call may have been scheduled several times, and all of them go.
    while (ScheduledCall* scheduled = FindCall(waiters, call))
        scheduled->End();
}
void Component::CancelAllCalls() {
    for (Waiter* waiter = waiters; waiter;) {
        // Read before End, which takes the waiter out of the list.
        Waiter* older = waiter->Older();
        if (!waiter->IsRoutine()) waiter->End();
        waiter = older;
    }
}
bool Component::IsCallScheduled(const Delegate<void()>& call) const {
    return FindCall(waiters, call) != nullptr;
}

}  // namespace engine
