/*
 * Turns a number into label text: the raw value is kept for reading back, while a scaled, unsigned
 * and rounded copy is formatted for display.
 */
#include "game/ui/widgets/state/TextValueRenderer.h"

#include "engine/interface/Label.h"
#include "game/ui/widgets/NumberText.h"

ENGINE_MEMBERS(TextValueRenderer, engine::Component) {
    members.Field("multiplier", &TextValueRenderer::multiplier);
    members.Field("digits", &TextValueRenderer::digits);
    members.Field("prefix", &TextValueRenderer::prefix);
    members.Property("Value", &TextValueRenderer::Value, &TextValueRenderer::SetValue);
    members.Operation("SetValue", &TextValueRenderer::SetValue);
}

void TextValueRenderer::SetValue(float newValue) {
    // Stored before the label is looked up, so Value returns the new number even if the call
    // throws.
    value = newValue;
    auto* label = GetObject().Get<engine::TextGraphic>();
    if (!label) throw engine::Error(Label() + " needs a label on its object");
    // With a multiplier of 1 and one digit, -2.34 becomes 2.34, then 2.3, formatted with "N1".
    const double shown = RoundToDigits(std::abs(static_cast<float>(multiplier) * value), digits);
    label->SetText(NumberText(shown, "N" + std::to_string(digits)) + prefix);
}
