/*
 * Compares forTouch with the platform once, at creation, and deactivates the object on a mismatch;
 * it never activates one.
 */
#include "game/hud/controls/PlatformFilter.h"

#include "engine/scene/SceneObject.h"
#include "game/hud/BattleGUI.h"

ENGINE_MEMBERS(PlatformFilter, engine::Component) {
    members.Field("forTouch", &PlatformFilter::forTouch);
}

void PlatformFilter::OnCreate() {
    if (forTouch != BattleGUI::IsTargetPlatformForShowingJoysticks()) GetObject().SetActive(false);
}
