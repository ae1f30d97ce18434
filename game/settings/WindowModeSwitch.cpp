/*
 * Checks the full screen key every frame, flips the window mode and stores the outcome in the
 * device's preferences, where IsFullScreenChosen reads it without needing an instance.
 */
#include "game/settings/WindowModeSwitch.h"

#include "engine/graphics/Graphics.h"
#include "engine/system/Preferences.h"
#include "game/ui/input/InputWrapper.h"

using engine::Preferences;

ENGINE_MEMBERS(WindowModeSwitch, engine::Component) {}

namespace {

constexpr std::string_view kFullScreenKey = "FullScreen";

}  // namespace

bool WindowModeSwitch::IsFullScreenChosen() {
    return Preferences::OfDevice().GetInt(kFullScreenKey) != 0;
}

void WindowModeSwitch::OnFrame() {
    if (!InputWrapper::GetButtonDown(KeymapActions::FULL_SCREEN) || !engine::Graphics::Exists()) return;
    engine::Graphics& graphics = engine::Graphics::Current();
    graphics.SetFullScreen(!graphics.IsFullScreen());
    // Asks the renderer again instead of storing the requested mode, so the preference holds what
    // it reports after the switch.
    Preferences::OfDevice().SetInt(kFullScreenKey, graphics.IsFullScreen());
    Preferences::OfDevice().TryFlush();
}
