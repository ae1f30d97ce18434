/*
 * Writes the short name of the action's key into the label whenever the component is enabled, and
 * again when the texts or the keyboard layout change, since the name depends on both.
 */
#include "game/ui/input/KeyHint.h"

#include "engine/interface/Label.h"
#include "game/ui/input/KeyNames.h"
#include "game/ui/localization/Localizer.h"

ENGINE_MEMBERS(KeyHint, engine::Component) {
    members.Field("action", &KeyHint::action);
    members.Field("direction", &KeyHint::direction);
}

void KeyHint::OnCreate() {
    Localizer::TextsChanged.Add(this, &KeyHint::ShowKey);
    engine::Devices::Get().LayoutChanged.Add(this, &KeyHint::ShowKey);
}

void KeyHint::ShowKey() {
    if (auto* label = GetObject().Get<engine::TextGraphic>())
        label->SetText(ShortKeyName(engine::InputPlayer::Get().KeyFor(action, direction)));
}
