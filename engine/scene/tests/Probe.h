// A component that writes down which of its hooks ran, and does in them what a test wants.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/base/Log.h"
#include "engine/scene/World.h"

namespace engine {

class Probe : public Component {
    ENGINE_CLASS(Probe)
public:
    /// What to do in a hook, by its name.
    using Actions = std::map<std::string, std::function<void(Probe&)>>;

    /// "object.hook" of all probes in their order, since this was last called.
    static std::vector<std::string> Take();
    static void Note(const std::string& text);

    static Probe& AddTo(SceneObject& object, Actions actions = {});
    /// On a new object.
    static Probe& Make(std::string_view name, SceneObject* parent = nullptr, Actions actions = {});

private:
    void Run(const char* hook);
    void OnCreate() override { Run("create"); }
    void OnEnable() override { Run("enable"); }
    void OnDisable() override { Run("disable"); }
    void OnStart() override { Run("start"); }
    void OnPhysicsStep() override { Run("physics"); }
    void OnFrame() override { Run("frame"); }
    void OnLateFrame() override { Run("late"); }
    void OnDestroy() override { Run("destroy"); }
    void OnPause(bool paused) override { Run(paused ? "pause" : "resume"); }
    void OnQuit() override { Run("quit"); }

    Actions actions;
};

}  // namespace engine
