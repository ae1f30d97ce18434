#pragma once

#include <vector>

#include "engine/graphics/Renderer.h"

namespace VQ::Utils {

/// Enables other objects and components only while its object is visible to a camera.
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
    /// Switches the next item: renderers, then objects, then components. False after the last.
    bool Switch(std::size_t index, bool enable);

    std::vector<engine::Handle<engine::Component>> components;
    std::vector<engine::Handle<engine::SceneObject>>
        scriptsParents;  // plus the game's components on and below these
    std::vector<engine::Handle<engine::SceneObject>> sceneObjects;
    std::vector<engine::Handle<engine::SceneObject>>
        renderersParents;     // plus all renderers on and below these
    bool useRoutine = false;  // one item per frame
    std::vector<engine::Handle<engine::Renderer>> renderers;
};

}  // namespace VQ::Utils
