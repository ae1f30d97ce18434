#include "game/ui/UISettings.h"

#include "engine/services/Container.h"

ENGINE_MEMBERS(UISettings, engine::Asset) {
    members.Field("frameTemplate", &UISettings::frameTemplate);
}

UIFrame& UISettings::CreateUIInstance(engine::Container& context) const {
    return context.Create(frameTemplate);
}
