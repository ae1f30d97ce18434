#pragma once

#include "engine/content/Asset.h"
#include "engine/content/Template.h"
#include "game/ui/UIFrame.h"

namespace engine {
class Container;
}

/// Which frame a scene has.
class UISettings : public engine::Asset {
    ENGINE_CLASS(UISettings)
public:
    /// The scene's frame, with these settings.
    UIFrame& CreateUIInstance(engine::Container& context) const;

private:
    engine::TemplateOf<UIFrame> frameTemplate;
};
