// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include <string_view>

#include "engine/scene/Component.h"

/// The root of the battle HUD.
class BattleGUI : public engine::Component {
public:
    inline static engine::Handle<BattleGUI> Instance;

    static void SetStatusText(std::string_view) {}
    static bool IsWindowOnScreen() { return false; }
    static void HideGunSight() {}
    static void SetTargetGunSight(engine::Vector3, float) {}
};
