/*
 * Polls the shortcuts each frame and clicks the button on the same object when a key or an action
 * goes down, unless text is being edited, the surrounding card is not selected or the pointer
 * can't reach the button.
 */
#include "game/ui/input/ButtonKey.h"

#include "engine/interface/InputField.h"

using engine::Devices;

ENGINE_MEMBERS(ButtonKey, engine::Component) {
    members.Field("keys", &ButtonKey::keys);
    members.Field("actions", &ButtonKey::actions);
}

bool ButtonKey::IsPressed() const {
    const auto& player = engine::InputPlayer::Get();
    const auto& held = Devices::Get().Keys();
    const auto isPressed = [&](engine::Key key) {
        const bool isEnter = key == engine::Key::Return && held.WentDown(engine::Key::KeypadEnter);
        return isEnter || (held.WentDown(key) && !player.IsChord(key));
    };
    return std::ranges::any_of(keys, isPressed) ||
           std::ranges::any_of(actions,
                               [&](const engine::ActionName& action) { return player.WentDown(action); });
}

void ButtonKey::OnFrame() {
    // The key that ends editing belongs to the input field too.
    const bool isWriting = engine::InputField::Focused();
    // The exchange stands first so that wasWriting is updated every frame. If Return ends editing
    // in this frame, wasWriting is still true and the key is ignored; from the next frame on keys
    // count again.
    if (std::exchange(wasWriting, isWriting) || isWriting) return;

    if (!IsPressed()) return;
    // In a list of cards, only the selected card's button has the key.
    if (const auto* card = GetObject().GetInParents<engine::Toggle>(); card && !card->IsOn()) return;
    auto* button = GetObject().Get<engine::Button>();
    if (button && engine::Pointer::Reaches(GetObject())) button->Click();
}
