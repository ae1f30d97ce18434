#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace engine {
class Label;
}

/// Shows developers' messages on the screen. Put the template "Developer/DebugPanel" into a scene.
class DebugPanel : public engine::Component {
    ENGINE_CLASS(DebugPanel)
public:
    /// The first one that was created.
    inline static engine::Handle<DebugPanel> Instance;

    static void Log(std::string_view message);
    void Clear();
    /// Shows or hides the list.
    void Toggle();

protected:
    void OnCreate() override;

private:
    engine::Handle<engine::SceneObject> wrapper;
    engine::Handle<engine::Label> listLog;  // a line for each message
};
