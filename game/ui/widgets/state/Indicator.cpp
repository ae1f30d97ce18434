/*
 * Writes a text into the label and switches its own object by whether that text is empty.
 */
#include "game/ui/widgets/state/Indicator.h"

ENGINE_MEMBERS(Indicator, engine::Component) {
    members.Required("lblValue", &Indicator::lblValue);
    members.Property("Value", &Indicator::Value, &Indicator::SetValue);
    members.Operation("SetValue", &Indicator::SetValue);
}

void Indicator::SetValue(std::string value) {
    lblValue->SetText(value);
    GetObject().SetActive(!value.empty());
}
