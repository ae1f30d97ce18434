/*
 * Lists the fields of the UI settings asset and creates a frame from its template.
 */
#include "game/ui/UISettings.h"

#include "engine/services/Container.h"

ENGINE_MEMBERS(UISettings, engine::Asset) {
    members.Field("frameTemplate", &UISettings::frameTemplate);
    members.Field("defaultWindowTemplate", &UISettings::defaultWindowTemplate);
    members.Field("screensToRegister", &UISettings::screensToRegister);
}

UIFrame& UISettings::CreateUIInstance(engine::Container& context) {
    UIFrame& frame = context.Create(frameTemplate);
    // Follows Create, so the frame gets its settings only once it exists.
    frame.SetSettings(this);
    return frame;
}
