#pragma once

#include <vector>

#include "engine/graphics/Renderer.h"

namespace VQ::Utils {

/// Switches other things on while a camera sees its object, and off while none does.
class VisibilityActivator : public engine::Component {
    ENGINE_CLASS(VisibilityActivator)
public:
    void Enable(bool enable);

    void OnVisible() override { Enable(true); }
    void OnInvisible() override { Enable(false); }

protected:
    void OnStart() override;
    void OnEnable() override { Enable(true); }
    void OnDisable() override;

private:
    void EnableAll(bool enable);
    engine::Routine EnableRoutine(bool enable);
    /// The next one of all: renderers, then objects, then components. False behind the last.
    bool Switch(std::size_t index, bool enable);

    std::vector<engine::Handle<engine::Component>> components;
    std::vector<engine::Handle<engine::SceneObject>>
        scriptsParents;  // the game's components there and below too
    std::vector<engine::Handle<engine::SceneObject>> sceneObjects;
    std::vector<engine::Handle<engine::SceneObject>> renderersParents;  // all renderers there and below
    bool useRoutine = false;                                            // one thing a frame
    std::vector<engine::Handle<engine::Renderer>> renderers;
};

}  // namespace VQ::Utils
