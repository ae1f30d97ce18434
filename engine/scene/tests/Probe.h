// A component that writes down which of its hooks ran, and does in them what a test wants.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/scene/World.h"

namespace engine {

class Probe : public Component {
    ENGINE_CLASS(Probe)
public:
    /// "name.hook" of all probes in their order, since Take was last called.
    static std::vector<std::string> Take() { return std::exchange(Seen(), {}); }

    static Probe& Add(SceneObject& object, std::map<std::string, std::function<void(Probe&)>> actions = {}) {
        return static_cast<Probe&>(object.SceneObject::Add(
            Class(), [&](Component& made) { static_cast<Probe&>(made).actions = std::move(actions); }));
    }
    /// On a new object.
    static Probe& Make(std::string_view name, SceneObject* parent = nullptr,
                       std::map<std::string, std::function<void(Probe&)>> actions = {}) {
        auto object = SceneObject::CreateDetached(name);
        Probe& probe = Add(*object, std::move(actions));
        parent ? parent->AddChild(std::move(object))
               : World::Current().ActiveScene().AddRoot(std::move(object));
        return probe;
    }
    std::map<std::string, std::function<void(Probe&)>> actions;

private:
    static std::vector<std::string>& Seen() {
        static std::vector<std::string> seen;
        return seen;
    }
    void Note(const char* hook) {
        Seen().push_back(GetObject().Name() + "." + hook);
        if (const auto action = actions.find(hook); action != actions.end()) action->second(*this);
    }

    void OnCreate() override { Note("create"); }
    void OnEnable() override { Note("enable"); }
    void OnDisable() override { Note("disable"); }
    void OnStart() override { Note("start"); }
    void OnPhysicsStep() override { Note("physics"); }
    void OnFrame() override { Note("frame"); }
    void OnLateFrame() override { Note("late"); }
    void OnDestroy() override { Note("destroy"); }
    void OnPause(bool paused) override { Note(paused ? "pause" : "resume"); }
    void OnQuit() override { Note("quit"); }
};

}  // namespace engine
