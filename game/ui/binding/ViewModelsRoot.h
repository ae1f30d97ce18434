#pragma once

#include "engine/content/Template.h"
#include "engine/scene/Component.h"

class UIFrame;

/// Stands above the screens of a scene: what their controls call. The scenes' own roots add their view models.
class ViewModelsRoot : public engine::Component {
    ENGINE_CLASS(ViewModelsRoot)
public:
    void OpenWindow(std::shared_ptr<engine::Template> window);
    void GoToPreviousWindow();
    /// Hands the component's view model to the current window, when that shows one of this class.
    void PassViewModel(engine::Component* component);

private:
    engine::Handle<UIFrame> uiFrame;
};
