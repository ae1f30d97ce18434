/*
 * Creates a scene's UIFrame from its settings asset and binds both in the scene's container.
 */
#include "game/ui/windows/UISettings.h"

#include "engine/services/Container.h"

ENGINE_MEMBERS(UISettings, engine::Asset) {
    members.Required("frameTemplate", &UISettings::frameTemplate);
    members.Field("defaultWindowTemplate", &UISettings::defaultWindowTemplate);
    members.Field("screensToRegister", &UISettings::screensToRegister);
}

UIFrame& UISettings::CreateUIInstance(engine::Container& context) {
    UIFrame& frame = context.Create(frameTemplate);
    // Has to happen before the frame's OnStart, which reads the settings and opens nothing without
    // them.
    frame.SetSettings(this);
    return frame;
}

void BindWindowFrame(engine::Container& container, const std::shared_ptr<UISettings>& settings) {
    container.Bind<UISettings>().Instance(settings);
    // The lambda holds its own shared pointer, so the settings outlive the caller's.
    container.Bind<UIFrame>()
        .From([settings](engine::Container& scope) -> UIFrame& { return settings->CreateUIInstance(scope); })
        .AtStart();
}
