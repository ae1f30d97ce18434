/*
 * Shows and hides registered panels by id and attaches a panel to the parent configured for its
 * priority. An unknown id is logged when showing, ignored when hiding, and counts as not visible.
 */
#include "game/ui/windows/PanelUILayer.h"

ENGINE_MEMBERS(PanelUILayer::PriorityLayer) {
    members.Field("priority", &PriorityLayer::priority);
    members.Field("targetParent", &PriorityLayer::targetParent);
}

ENGINE_MEMBERS(PanelUILayer, engine::Component) {
    members.Field("priorityLayers", &PanelUILayer::priorityLayers);
}

void PanelUILayer::ShowScreenById(const std::string& id, const PanelProperties* properties) {
    if (PanelController* screen = GetScreenById(id))
        screen->Show(properties);
    else
        engine::LogError("[UILayer] Screen ID {0} isn't registered to this layer!", id);
}

void PanelUILayer::HideScreenById(const std::string& id) {
    if (PanelController* screen = GetScreenById(id)) screen->Hide(true);
}

bool PanelUILayer::IsPanelVisible(const std::string& id) const {
    const PanelController* screen = GetScreenById(id);
    // A panel that is on its way out already counts as hidden.
    return screen && screen->IsVisible() && !screen->IsLeaving();
}

void PanelUILayer::HideAll(bool animate) {
    const auto screens = RegisteredScreens();  // a copy: hiding may unregister a panel
    for (const auto& [id, screen] : screens) {
        if (screen && screen->Priority() == PanelPriority::None) screen->Hide(animate);
    }
}

// The layer's own object is the parent unless an entry fits. If several entries have the same
// priority, the last one with a parent wins. The local transform is kept, so the panel is placed
// relative to its new parent.
void PanelUILayer::ReparentScreen(PanelController& screen) {
    engine::SceneObject* parent = &GetObject();
    for (const PriorityLayer& layer : priorityLayers) {
        if (layer.priority == screen.Priority() && layer.targetParent) parent = layer.targetParent.Get();
    }
    screen.GetObject().SetParent(parent, engine::KeepTransform::Local);
}
