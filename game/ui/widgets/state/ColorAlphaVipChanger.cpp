/*
 * Gives each listed graphic one of two configured opacities, chosen by the flag the caller passes;
 * empty entries are skipped, and nothing is remembered between calls.
 */
#include "game/ui/widgets/state/ColorAlphaVipChanger.h"

ENGINE_MEMBERS(ColorAlphaVipChanger, engine::Component) {
    members.Field("vip", &ColorAlphaVipChanger::vip);
    members.Field("notVip", &ColorAlphaVipChanger::notVip);
    members.Field("graphics", &ColorAlphaVipChanger::graphics);
    members.Operation("ChangeColor", &ColorAlphaVipChanger::ChangeColor);
}

void ColorAlphaVipChanger::ChangeColor(bool isPlayerVip) {
    for (const auto& graphic : graphics) {
        if (graphic) graphic->SetOpacity(isPlayerVip ? vip : notVip);
    }
}
