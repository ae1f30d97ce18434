/*
 * Turns the keys of a frame into one of three requests, focus forwards, focus backwards or press,
 * and applies it to the buttons and fields below the object. The stops are collected anew for each
 * request, so they match what is usable at that moment, and the focus itself is kept by
 * engine::Pointer.
 */
#include "game/ui/input/FocusKeys.h"

#include "engine/input/InputPlayer.h"
#include "engine/interface/InputField.h"

using engine::Key;
using engine::Selectable;

ENGINE_MEMBERS(FocusKeys, engine::Component) {}

namespace {

bool IsStop(const Selectable& element) {
    const bool isKind =
        dynamic_cast<const engine::Button*>(&element) || dynamic_cast<const engine::InputField*>(&element);
    return isKind && element.IsUsable() && engine::Pointer::Reaches(element.GetObject());
}

}  // namespace

void FocusKeys::OnFrame() {
    const engine::Devices& devices = engine::Devices::Get();
    const auto& keys = devices.Keys();
    const bool isWriting = engine::InputField::Focused();
    const bool isTab = keys.WentDown(Key::Tab);
    const bool isShifted = Has(devices.Modifiers(), engine::KeyModifiers::Shift);
    // While a field is being edited, the other keys belong to it.
    const bool isOn =
        (isTab && !isShifted) || (!isWriting && (keys.WentDown(Key::Down) || keys.WentDown(Key::Right)));
    const bool isBack =
        (isTab && isShifted) || (!isWriting && (keys.WentDown(Key::Up) || keys.WentDown(Key::Left)));
    const bool isPressed = !isWriting && !engine::InputPlayer::Get().IsChord(Key::Return) &&
                           (keys.WentDown(Key::Return) || keys.WentDown(Key::KeypadEnter));
    if (!isOn && !isBack && !isPressed) return;

    std::vector<Selectable*> stops = GetObject().GetAllInChildren<Selectable>();
    std::erase_if(stops, [](const Selectable* element) { return !IsStop(*element); });
    if (stops.empty()) return;
    const auto chosen = std::find_if(stops.begin(), stops.end(), [](const Selectable* element) {
        return engine::Pointer::Focused() == &element->GetObject();
    });
    // A press wins over a move in the same frame. It does nothing when the focus is on an input
    // field or on none of the stops.
    if (isPressed) {
        auto* button = chosen == stops.end() ? nullptr : dynamic_cast<engine::Button*>(*chosen);
        if (button) button->Click();
        return;
    }
    const std::size_t count = stops.size();
    // Without a focused stop, forwards begins at the first and backwards at the last. Otherwise
    // the focus wraps round: of 4 stops, going back from 0 gives (0 + 3) % 4 = 3. Adding count - 1
    // keeps the unsigned index from falling below zero.
    std::size_t next = isOn ? 0 : count - 1;
    if (chosen != stops.end())
        next = (static_cast<std::size_t>(chosen - stops.begin()) + (isOn ? 1 : count - 1)) % count;
    engine::Pointer::SetFocus(&stops[next]->GetObject());
}
