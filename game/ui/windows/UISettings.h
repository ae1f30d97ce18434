#pragma once

#include "engine/content/Asset.h"
#include "engine/content/Template.h"
#include "game/ui/windows/UIFrame.h"

/// The initial UI configuration of one kind of scene.
class UISettings : public engine::Asset {
    ENGINE_CLASS(UISettings)
public:
    /// Creates the scene's frame with these settings.
    UIFrame& CreateUIInstance(engine::Container& context);

    engine::TemplateOf<WindowController> defaultWindowTemplate;  // optional
    std::vector<std::shared_ptr<engine::Template>> screensToRegister;

private:
    engine::TemplateOf<UIFrame> frameTemplate;
};

/// Binds the settings, and the frame that is created from them when the scene starts.
void BindWindowFrame(engine::Container& container, const std::shared_ptr<UISettings>& settings);
