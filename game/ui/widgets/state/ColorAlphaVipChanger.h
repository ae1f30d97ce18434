#pragma once

#include "engine/interface/Graphic.h"

/// Sets the opacity of graphics by the player's VIP status.
class ColorAlphaVipChanger : public engine::Component {
    ENGINE_CLASS(ColorAlphaVipChanger)
public:
    void ChangeColor(bool isPlayerVip);

private:
    float vip = 1, notVip = 1;  // opacities
    std::vector<engine::Handle<engine::Graphic>> graphics;
};
