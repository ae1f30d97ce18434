#pragma once

#include "engine/content/Asset.h"
#include "engine/content/Template.h"
#include "game/ui/windows/UIFrame.h"

/// What the interface of one kind of scene begins with.
class UISettings : public engine::Asset {
    ENGINE_CLASS(UISettings)
public:
    /// The scene's frame, with these settings.
    UIFrame& CreateUIInstance(engine::Container& context);

    engine::TemplateOf<WindowController> defaultWindowTemplate;  // none: no window is open at first
    std::vector<std::shared_ptr<engine::Template>> screensToRegister;

private:
    engine::TemplateOf<UIFrame> frameTemplate;
};

/// Binds the settings, and the scene's frame that is made of them when the scene starts.
void BindWindowFrame(engine::Container& container, const std::shared_ptr<UISettings>& settings);
