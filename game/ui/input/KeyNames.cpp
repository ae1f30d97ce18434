/*
 * Names a key by the character that the keyboard layout gives it, by its enum name or by a
 * localized text, whichever fits first.
 */
#include "game/ui/input/KeyNames.h"

#include "game/ui/localization/Localizer.h"

using engine::Key;

std::string KeyName(Key key) {
    if (key == Key::None) return "";
    const std::string& character = engine::Devices::Get().Character(key);
    // Relies on the keypad keys standing last in the enum. They come before the character test
    // because "5" alone would not tell the keypad from the number row.
    if (key >= Key::Keypad0)
        return Localizer::GetText("KeyName_Keypad",
                                  key == Key::KeypadEnter ? KeyName(Key::Return) : character);
    if (!character.empty()) return character;
    if (key >= Key::F1 && key <= Key::F12) return std::string(engine::NameOf(key));
    return Localizer::GetText(engine::Format("KeyName_{0}", key));
}

std::string ShortKeyName(Key key) {
    std::string_view name = engine::NameOf(key);
    for (const std::string_view side : {"Left", "Right"}) {
        // LeftShift and RightShift both become Shift and so share one short text.
        if (name.starts_with(side)) name.remove_prefix(side.size());
    }
    const std::string text = engine::Format("KeyShort_{0}", name);
    return Localizer::HasText(text) ? Localizer::GetText(text) : KeyName(key);
}
