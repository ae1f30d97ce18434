#pragma once

#include "game/ui/windows/UILayer.h"

/// Shows any number of panels; those of a higher priority in layers of their own.
class PanelUILayer : public UILayer<PanelController> {
    ENGINE_CLASS(PanelUILayer)
public:
    struct PriorityLayer {
        ENGINE_RECORD(PriorityLayer)
        PanelPriority priority = PanelPriority::None;
        engine::Handle<engine::SceneObject> targetParent;
    };

    void ShowScreenById(const std::string& id, const PanelProperties* properties = nullptr);
    void HideScreenById(const std::string& id);
    bool IsPanelVisible(const std::string& id) const;
    /// Only those without a priority.
    void HideAll(bool animate);
    void ReparentScreen(PanelController& screen);

private:
    std::vector<PriorityLayer> priorityLayers;
};
