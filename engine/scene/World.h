// The running game: its scenes, its clock and the order of one frame.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Delegate.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// The stages of one frame, in their order. Between them the loop itself runs start hooks, frame hooks and
/// waiting routines, see World::Step.
ENGINE_ENUM(FrameStage,
            Input,       // input events
            Messages,    // callbacks of the room service and of web requests, actions from other threads
            StepBegins,  // one physics step of 0.02 s is due; its hooks follow
            Simulate,    // bodies move, then triggers and collisions are reported
            StepsDone,   // once a frame, after the steps that were due, if any
            Changes,     // batched model changes
            Layout,      // the interface is laid out
            Draw)        // the frame is drawn and shown

class FrameLoop;

/// A loaded scene: a name and its root objects.
class Scene : public Object {
public:
    ~Scene() override;
    const std::string& Name() const { return name; }
    std::span<SceneObject* const> Roots() const { return roots; }
    /// Adopts a detached tree as the last root. Its hooks run now, or with those of the whole scene when that
    /// is still being built.
    SceneObject& AddRoot(std::unique_ptr<SceneObject> tree);

private:
    friend class FrameLoop;
    friend class SceneObject;
    friend class World;
    Scene(std::string_view name, bool awake) : name(name), awake(awake) {}

    std::string name;
    bool awake;                       // its objects run
    std::vector<SceneObject*> roots;  // owned
};

/// A singleton. The program steps it with the elapsed time; tests step it manually, as fast as they like.
class World {
public:
    World();
    /// Shuts down: OnQuit, then the destruction hooks of all scenes, then those of persistent objects in
    /// reverse order; finally all waiters are destroyed.
    ~World();
    /// The one that exists; throws when there is none.
    static World& Current();
    static bool Exists();

    /// Runs one frame: Input; Messages; start hooks; while 0.02 s are due: StepBegins, physics-step hooks,
    /// Simulate and routines that wait for a step; StepsDone; frame hooks; due routines, calls, timers and
    /// tasks; late hooks; Changes; Layout; Draw; routines that wait for the end of the frame; destruction.
    /// `seconds` is real time; a frame longer than a third of a second (after a pause) is clamped to that for
    /// game time.
    void Step(double seconds);

    /// Adds a handler to a stage, or removes it; handlers run in the order in which they were added.
    void Add(FrameStage stage, const Delegate<void()>& handler);
    void Remove(FrameStage stage, const Delegate<void()>& handler);

    // --- Clocks, in seconds
    float DeltaTime() const;          // of game time; inside a physics step 0.02
    float UnscaledDeltaTime() const;  // of the frame, whatever the time scale
    float SmoothDeltaTime() const;
    double Time() const;      // game time: stands still while the scale is 0
    double RealTime() const;  // since the start, also through pauses
    double TimeSinceSceneLoad() const;
    std::int64_t FrameCount() const;
    void SetTimeScale(float scale);
    static constexpr float kPhysicsStep = 0.02f;
    /// How far game time is past the last physics step, as a fraction of a step: the interpolation factor.
    float StepFraction() const;

    // --- Scenes
    /// The one that was last loaded in place of the others; an unnamed one at first.
    Scene& ActiveScene() const;
    /// The first one holds what is kept across scene changes.
    std::span<const std::unique_ptr<Scene>> Scenes() const;
    /// Replaces all scenes (or adds one): destruction hooks of the old; `build` fills the new one, in which
    /// no hooks run yet; then creation and enable hooks, "active scene changed", "scene loaded", and with the
    /// next frame the first start hooks. When `build` throws the new scene stays empty, and the exception
    /// propagates.
    Scene& ChangeScene(std::string_view name, const std::function<void(Scene&)>& build,
                       bool additive = false);
    Event<Scene&> ActiveSceneChanged, SceneLoaded, SceneUnloaded;

    /// The first one in all scenes, roots in order and depth first; null when there is none.
    template <class T>
    T* Find(bool inactiveToo = false) const;
    template <class T>
    std::vector<T*> FindAll(bool inactiveToo = false) const;
    /// "/Root/Child" or a root's name.
    SceneObject* FindObject(std::string_view path) const;

    // --- Application events, reported by the window's owner and forwarded to the components' hooks.
    void Pause(bool paused);
    void Focus(bool focused);
    /// Asks to end after this frame. Handlers of QuitRequested may refuse by setting the flag to false.
    void Quit();
    /// Also true during shutdown, when missing objects must not be recreated.
    bool IsQuitting() const;
    Event<bool&> QuitRequested;
    Event<bool> Paused, Focused;
    /// Raised after the destructor has ended all scenes, so that subsystems can release the world.
    Event<> Ended;

private:
    friend class FrameLoop;
    std::unique_ptr<FrameLoop> loop;
};

template <class T>
T* World::Find(bool inactiveToo) const {
    for (const auto& scene : Scenes()) {
        for (const SceneObject* root : scene->Roots()) {
            if (T* found = root->GetInChildren<T>(inactiveToo)) return found;
        }
    }
    return nullptr;
}
template <class T>
std::vector<T*> World::FindAll(bool inactiveToo) const {
    std::vector<T*> found;
    for (const auto& scene : Scenes()) {
        for (const SceneObject* root : scene->Roots())
            root->AppendAllInChildren(found, inactiveToo);
    }
    return found;
}

}  // namespace engine
