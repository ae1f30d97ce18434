#include "game/settings/WindowModeSwitch.h"

#include "engine/graphics/Graphics.h"
#include "game/ui/input/InputWrapper.h"

ENGINE_MEMBERS(WindowModeSwitch, engine::Component) {}

void WindowModeSwitch::OnFrame() {
    if (!InputWrapper::GetButtonDown(KeymapActions::FULL_SCREEN) || !engine::Graphics::Exists()) return;
    engine::Graphics& graphics = engine::Graphics::Current();
    graphics.SetFullScreen(!graphics.IsFullScreen());
}
