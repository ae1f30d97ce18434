/*
 * Sets the view's velocity in each frame while a key is held, and otherwise leaves the view to its
 * own motion.
 */
#include "game/ui/input/ScrollKeys.h"

#include "engine/interface/ScrollView.h"

using engine::Key;

ENGINE_MEMBERS(ScrollKeys, engine::Component) {}

void ScrollKeys::OnFrame() {
    const auto& keys = engine::Devices::Get().Keys();
    float speed = 0;  // of the content, upwards
    // The last match wins: Down together with PageUp gives -1800.
    if (keys.IsHeld(Key::Down)) speed = 600;
    if (keys.IsHeld(Key::Up)) speed = -600;
    if (keys.IsHeld(Key::PageDown)) speed = 1800;
    if (keys.IsHeld(Key::PageUp)) speed = -1800;
    auto* view = GetObject().Get<engine::ScrollView>();
    if (speed != 0 && view) view->SetVelocity({0, speed});
}
