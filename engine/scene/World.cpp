/*
 * Implements the world as a thin front over one FrameLoop, which holds the clocks, the stage
 * handlers and the list of scenes. The constructor registers the instance in `current`, through
 * which World::Current and FrameLoop::Current reach it. ChangeScene does the main work: it ends
 * the old scenes, lets the caller fill a new one while its hooks are held back, then wakes it and
 * raises the events. Scene 0 is exempt from replacement and lives until the loop is freed.
 */
#include "engine/scene/World.h"

#include "engine/scene/FrameLoop.h"

namespace engine {
namespace {

World* current = nullptr;

}  // namespace

FrameLoop& FrameLoop::Current() {
    return *World::Current().loop;
}

Scene::~Scene() {
    for (SceneObject* root : roots)
        delete root;
}

SceneObject& Scene::AddRoot(std::unique_ptr<SceneObject> tree) {
    SceneObject& root = *tree.release();
    roots.push_back(&root);
    // The scene must be set before UpdateActive, which may run hooks that ask for it.
    root.scene = this;
    root.MarkTransformDirty();
    root.UpdateActive();
    return root;
}

World::World() {
    if (current) throw Error("there is a World already");
    loop = std::make_unique<FrameLoop>();
    current = this;
    for (const char* name : {"Kept", ""})
        loop->scenes.emplace_back(new Scene(name, true));
    loop->activeScene = loop->scenes.back().get();
    OpenMainThreadQueue(true);
}

World::~World() {
    loop->quitting = true;
    loop->NotifyAll("OnQuit", [](Component& component) { component.OnQuit(); });
    loop->End();
    Ended();
    loop->End();  // of what the handlers left
    loop.reset();
    // Cleared last, so World::Current still answers in the hooks and handlers that the shutdown
    // runs.
    current = nullptr;
}

World& World::Current() {
    if (!current) throw Error("there is no World");
    return *current;
}
bool World::Exists() {
    return current != nullptr;
}

void World::Step(double seconds) {
    loop->Step(seconds);
}

void World::Add(FrameStage stage, const Delegate<void()>& handler) {
    loop->stages[static_cast<int>(stage)].Add(handler);
}
void World::Remove(FrameStage stage, const Delegate<void()>& handler) {
    loop->stages[static_cast<int>(stage)].Remove(handler);
}

float World::DeltaTime() const {
    return loop->delta;
}
float World::UnscaledDeltaTime() const {
    return loop->unscaledDelta;
}
float World::SmoothDeltaTime() const {
    return loop->smoothDelta;
}
double World::Time() const {
    return loop->time;
}
double World::RealTime() const {
    return loop->realTime;
}
double World::TimeSinceSceneLoad() const {
    return loop->time - loop->sceneLoadedAt;
}
std::int64_t World::FrameCount() const {
    return loop->frames;
}
void World::SetTimeScale(float scale) {
    loop->timeScale = scale;
}

float World::StepFraction() const {
    // At 1.015 s, with steps of 0.02 s, 50.75 steps have passed; less the 50 done this gives 0.75.
    const double fraction = loop->time / FrameLoop::kStepTime - loop->physicsSteps;
    return Clamp01(static_cast<float>(fraction));
}

Scene& World::ActiveScene() const {
    return *loop->activeScene;
}
std::span<const std::unique_ptr<Scene>> World::Scenes() const {
    return loop->scenes;
}

Scene& World::ChangeScene(std::string_view name, const std::function<void(Scene&)>& build, bool additive) {
    if (std::exchange(loop->changingScene, true)) throw Error("a scene change can't run inside another");
    // Resets the flag on each way out, also when `build` throws. It stands after the check, so a
    // refused inner call leaves the outer one's flag set.
    const std::unique_ptr<bool, void (*)(bool*)> end(&loop->changingScene, [](bool* flag) { *flag = false; });

    auto& scenes = loop->scenes;
    std::unique_ptr<Scene> made(new Scene(name, false));
    Scene& scene = *made;
    if (!additive) {
        for (std::size_t i = 1; i < scenes.size(); ++i) {
            loop->EndScene(*scenes[i]);
            SceneUnloaded(*scenes[i]);
        }
        // A second pass, so handles to the old scenes stay valid until the hooks and unload events
        // of all of them are through.
        for (std::size_t i = 1; i < scenes.size(); ++i) {
            scenes[i]->InvalidateHandles();
            loop->Free(std::move(scenes[i]));
        }
        scenes.resize(1);
        loop->activeScene = &scene;
    }
    scenes.push_back(std::move(made));

    try {
        build(scene);
    } catch (...) {
        loop->EndScene(scene);
        // The emptied scene stays in the list, so it is marked awake to let objects added later
        // run their hooks.
        scene.awake = true;
        throw;
    }
    loop->WakeScene(scene);
    loop->sceneLoadedAt = loop->time;
    if (!additive) ActiveSceneChanged(scene);
    SceneLoaded(scene);
    return scene;
}

SceneObject* World::FindObject(std::string_view path) const {
    if (path.starts_with('/')) path.remove_prefix(1);
    const std::size_t end = path.find('/');
    for (const auto& scene : Scenes()) {
        for (SceneObject* root : scene->Roots()) {
            // "/Root/Child" compares "Root" and passes "Child" on. The first root of that name
            // decides, even when the child is not under it.
            if (root->Name() != path.substr(0, end)) continue;
            return end == path.npos ? root : root->Find(path.substr(end + 1));
        }
    }
    return nullptr;
}

void World::Pause(bool paused) {
    loop->NotifyAll("OnPause", [&](Component& component) { component.OnPause(paused); });
    Paused(paused);
}
void World::Focus(bool focused) {
    loop->NotifyAll("OnFocus", [&](Component& component) { component.OnFocus(focused); });
    Focused(focused);
}

void World::Quit() {
    bool agreed = true;
    QuitRequested(agreed);
    if (agreed) loop->quitting = true;
}
bool World::IsQuitting() const {
    return loop->quitting;
}

}  // namespace engine
