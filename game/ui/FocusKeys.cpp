/*
 * Moves the focus among the buttons below its object and clicks the focused one, with the list of
 * buttons built anew at each key press.
 */
#include "game/ui/FocusKeys.h"

#include "engine/interface/Selectable.h"

using engine::Button;
using engine::Key;

ENGINE_MEMBERS(FocusKeys, engine::Component) {}

void FocusKeys::OnFrame() {
    const auto& keys = engine::Devices::Get().Keys();
    const bool isOn = keys.WentDown(Key::Down) || keys.WentDown(Key::Right) || keys.WentDown(Key::Tab);
    const bool isBack = keys.WentDown(Key::Up) || keys.WentDown(Key::Left);
    const bool isPressed = keys.WentDown(Key::Return) || keys.WentDown(Key::KeypadEnter);
    if (!isOn && !isBack && !isPressed) return;

    std::vector<Button*> buttons = GetObject().GetAllInChildren<Button>();
    // Unusable or covered buttons drop out, so the focus can't move to one behind another window.
    std::erase_if(buttons, [](const Button* button) {
        const auto hits =
            engine::Pointer::HitsAt(engine::UIRect::Of(button->GetObject())->ScreenRect().Center());
        return !button->IsUsable() || hits.empty() || !hits.front()->IsBelow(button->GetObject());
    });
    // Also keeps count above zero for the remainder below.
    if (buttons.empty()) return;
    const auto chosen = std::find_if(buttons.begin(), buttons.end(), [](const Button* button) {
        return engine::Pointer::Focused() == &button->GetObject();
    });
    if (isPressed) {
        if (chosen != buttons.end()) (*chosen)->Click();
        return;
    }
    const std::size_t count = buttons.size();
    // Without a focused button, going on starts at the first and going back at the last.
    std::size_t next = isOn ? 0 : count - 1;
    // Adding count - 1 steps back without an unsigned value falling below zero. With 3 buttons,
    // back from 0 gives (0 + 2) % 3 = 2, and on from 2 gives 0.
    if (chosen != buttons.end())
        next = (static_cast<std::size_t>(chosen - buttons.begin()) + (isOn ? 1 : count - 1)) % count;
    engine::Pointer::SetFocus(&buttons[next]->GetObject());
}
