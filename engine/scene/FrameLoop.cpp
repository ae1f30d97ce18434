/*
 * Advances the game one frame at a time in a fixed order: clocks, input, start hooks, physics
 * steps, frame hooks, due waits, late hooks, drawing, then destruction. Components register in one
 * list per kind of hook, while waiters sit in timer heaps or in lists that are emptied at set
 * points of the frame. What ends is unlinked and loses its handles first, but its memory is kept
 * until the frame is over, so that code still on the stack keeps its object.
 */
#include "engine/scene/FrameLoop.h"

#include <algorithm>

#include "engine/base/Observable.h"

namespace engine {
namespace {

// A longer frame slows game time down instead of being caught up. At time scale 1, a stall of 1 s
// moves time by 1/3 s, at most 17 physics steps, while realTime gets the full second.
constexpr float kMaxFrameSeconds = 1 / 3.0f;
/// Accumulated frame times miss round values by rounding error.
constexpr double kTolerance = 1e-5;

}  // namespace

// The member owner is declared before older and so is already set when Newest() reads it.
Waiter::Waiter(Component* owner) : owner(owner), older(Newest()) {
    if (older) older->newer = this;
    Newest() = this;
}

Waiter*& Waiter::Newest() const {
    return owner ? owner->waiters : FrameLoop::Current().ownerless;
}

// The waiter owns itself, so it must have been made with new and must get here only once.
void Waiter::End() {
    (newer ? newer->older : Newest()) = older;
    if (older) older->newer = newer;
    InvalidateHandles();
    FrameLoop::Free(std::unique_ptr<Object>(this));
}

void TimerQueue::Add(double time, Waiter& waiter) {
    // Cancelled waiters would otherwise stay in the heap until they are due.
    if (heap.size() >= compactAt) {
        // Erasing breaks the heap order, hence the rebuild. The doubled threshold keeps this rare:
        // with 100 live entries left, the next pass comes at 200.
        std::erase_if(heap, [](const Entry& entry) { return !entry.waiter; });
        std::make_heap(heap.begin(), heap.end());
        compactAt = std::max<std::size_t>(64, heap.size() * 2);
    }
    heap.push_back({time, added++, waiter});
    std::push_heap(heap.begin(), heap.end());
}

void TimerQueue::TakeDue(double now, std::vector<Handle<Waiter>>& due) {
    while (!heap.empty() && heap.front().time <= now + kTolerance) {
        // Handles of cancelled waiters are passed on too; FrameLoop::Wake() skips them.
        due.push_back(heap.front().waiter);
        std::pop_heap(heap.begin(), heap.end());
        heap.pop_back();
    }
}

void HookList::Add(Component& component) {
    int& index = component.hookIndices[kind];
    if (index >= 0) return;
    index = static_cast<int>(components.size());
    components.push_back(&component);
}

void HookList::Remove(Component& component) {
    int& index = component.hookIndices[kind];
    if (index < 0) return;
    // Erasing here would shift the components that a running Call() has yet to visit. It skips a
    // null, and the next Compact() drops it.
    components[index] = nullptr;
    index = -1;
    hasGaps = true;
}

void HookList::Compact() {
    if (!std::exchange(hasGaps, false)) return;
    std::erase(components, nullptr);
    for (std::size_t i = 0; i < components.size(); ++i)
        components[i]->hookIndices[kind] = static_cast<int>(i);
}

template <Component::Hook hook>
void HookList::Call(const char* name) {
    Compact();
    // Components that are added meanwhile are first called next time.
    const std::size_t count = components.size();
    for (std::size_t i = 0; i < count; ++i) {
        if (Component* component = components[i]) component->Guard(name, [&] { (component->*hook)(); });
    }
}

// --- Scenes and objects

void FrameLoop::AddHooks(Component& component) {
    const HookSet& hooks = component.GetClass().hooks;
    if (hooks.physicsStep) physicsHooks.Add(component);
    if (hooks.frame) frameHooks.Add(component);
    if (hooks.lateFrame) lateHooks.Add(component);
}

void FrameLoop::RemoveHooks(Component& component) {
    physicsHooks.Remove(component);
    frameHooks.Remove(component);
    lateHooks.Remove(component);
}

// All Create() calls of a batch come before its first UpdateRunning(), so hooks run by the latter
// find their active neighbours created. Nested calls push entries above end and pop them again,
// which may move the storage, hence the indices.
void FrameLoop::RunHooks(std::size_t firstChanged) {
    const std::size_t end = changed.size();
    for (std::size_t i = firstChanged; i < end; ++i) {
        Component* component = changed[i].Get();
        if (component && component->object->activeInTree) component->Create();
    }
    for (std::size_t i = firstChanged; i < end; ++i) {
        if (Component* component = changed[i].Get()) component->UpdateRunning();
    }
    changed.resize(firstChanged);
}

void FrameLoop::WakeScene(Scene& scene) {
    scene.awake = true;
    const std::size_t first = changed.size();
    for (SceneObject* root : scene.roots) {
        if (root->active) root->PropagateActive(true, changed);
    }
    RunHooks(first);
}

void FrameLoop::EndScene(Scene& scene) {
    scene.awake = false;  // objects that its teardown hooks create never run
    EndAll(scene.roots);
    for (SceneObject* root : scene.roots) {
        root->InvalidateTree();
        Free(std::unique_ptr<Object>(root));
    }
    scene.roots.clear();
}

void FrameLoop::Free(std::unique_ptr<Object> object) {
    // Without a World the object is destroyed right here, together with the parameter.
    if (World::Exists()) Current().ended.push_back(std::move(object));
}

void FrameLoop::DestroyPending() {
    // Destruction hooks may destroy more.
    while (!componentsToDestroy.empty() || !objectsToDestroy.empty()) {
        for (const auto& component : std::exchange(componentsToDestroy, {})) {
            if (component) component->DestroyNow();
        }
        for (const auto& object : std::exchange(objectsToDestroy, {})) {
            if (object) object->DestroyNow();
        }
    }
}

void FrameLoop::NotifyAll(const char* hook, const std::function<void(Component&)>& notify) {
    std::vector<Component*> components;
    for (const auto& scene : scenes) {
        for (const SceneObject* root : scene->roots) {
            const auto below = root->GetAllInChildren<Component>();
            components.insert(components.end(), below.begin(), below.end());
        }
    }
    // Nothing of it is freed before the end of the frame.
    for (Component* component : components) {
        if (!component->ended) component->Guard(hook, [&] { notify(*component); });
    }
}

void FrameLoop::End() {
    // The first scene goes last, since it holds what is kept across the others.
    for (std::size_t i = scenes.size(); i > 1; --i)
        EndScene(*scenes[i - 1]);
    std::reverse(scenes[0]->roots.begin(), scenes[0]->roots.end());
    EndScene(*scenes[0]);
    while (ownerless)
        ownerless->End();
    workers.Close();
    OpenMainThreadQueue(false);
    FreeMemory();
}

void FrameLoop::FreeMemory() {
    while (!ended.empty())
        std::exchange(ended, {}).clear();  // destructors may end more
}

// --- The frame

void FrameLoop::Step(double seconds) {
    if (std::exchange(inFrame, true)) throw Error("a frame can't run inside another");
    ++frames;
    realTime += seconds;
    unscaledDelta = static_cast<float>(seconds);
    delta = std::min(unscaledDelta, kMaxFrameSeconds) * timeScale;
    time += std::min<double>(seconds, kMaxFrameSeconds) * timeScale;
    // Moves a fifth of the way: from 0.02 with a delta of 0.04 to 0.024. The first frame has no
    // average to start from.
    smoothDelta = frames == 1 ? delta : Lerp(smoothDelta, delta, 0.2f);
    // Waits for the next frame that begin from here on end in the frame after this one.
    std::swap(frameWaits, nextFrame);

    Notify(FrameStage::Input);
    Notify(FrameStage::Messages);
    RunMainThreadQueue();
    workers.FinishJobs();
    RunStartHooks();
    RunPhysicsSteps();
    frameHooks.Call<&Component::OnFrame>("OnFrame");

    // Due timers are appended to the waits for this frame, so those resume first, then game
    // timers, then real-time ones.
    gameTimes.TakeDue(time, frameWaits);
    realTimes.TakeDue(realTime, frameWaits);
    Wake(frameWaits);
    WakeReady();

    lateHooks.Call<&Component::OnLateFrame>("OnLateFrame");
    FlushBatchedChanges();
    Notify(FrameStage::Changes);
    Notify(FrameStage::Layout);
    Notify(FrameStage::Draw);
    Wake(endOfFrame);
    DestroyPending();
    FreeMemory();
    inFrame = false;
}

void FrameLoop::RunStartHooks() {
    for (std::size_t i = 0; i < unstarted.size(); ++i) {  // start hooks may make more
        Component* component = unstarted[i].Get();
        if (!component || !component->running || component->started) continue;
        component->started = true;
        component->Guard("OnStart", [&] { component->OnStart(); });
        // Hooks are registered only after OnStart, and not when it has switched the component off.
        if (component->running) AddHooks(*component);
    }
    unstarted.clear();
}

void FrameLoop::RunPhysicsSteps() {
    // Hooks that read delta during the steps get the fixed step length instead of the frame's.
    const float frameDelta = std::exchange(delta, World::kPhysicsStep);
    // Multiplying the step count keeps rounding errors from adding up. With time at 0.05 and no
    // step done yet, two steps run and the third waits for 0.06.
    while ((physicsSteps + 1) * kStepTime <= time + kTolerance) {
        ++physicsSteps;
        Notify(FrameStage::StepBegins);
        physicsHooks.Call<&Component::OnPhysicsStep>("OnPhysicsStep");
        Notify(FrameStage::Simulate);
        Wake(nextPhysicsStep);
    }
    delta = frameDelta;
    Notify(FrameStage::StepsDone);
}

void FrameLoop::Wake(std::vector<Handle<Waiter>>& waiters) {
    std::swap(woken, waiters);  // a waiter may add itself to the list again
    for (const auto& waiter : woken) {
        if (waiter) waiter->Wake();
    }
    woken.clear();
}

void FrameLoop::WakeReady() {
    for (std::size_t i = 0; i < ready.size(); ++i) {  // each may end what others wait for
        // Copied, since waking can append to ready and move its storage. Appended waiters resume
        // in this same pass, so a chain of routines can unwind within one frame.
        if (const auto waiter = ready[i]) waiter->Wake();
    }
    ready.clear();
}

void FrameLoop::WakeAfter(float seconds, Waiter& waiter) {
    if (seconds > 0)
        gameTimes.Add(time + seconds, waiter);
    else
        nextFrame.emplace_back(waiter);
}

}  // namespace engine
