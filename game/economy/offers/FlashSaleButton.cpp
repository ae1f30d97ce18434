/*
 * Switches a button on or off together with its animation; the tween is optional, and the object's
 * own active state is the property's value.
 */
#include "game/economy/offers/FlashSaleButton.h"

#include "game/ui/tweens/TweenBase.h"

ENGINE_MEMBERS(FlashSaleButton, engine::Component) {
    members.Field("tween", &FlashSaleButton::tween);
    members.Property("Active", &FlashSaleButton::IsActive, &FlashSaleButton::SetActive);
}

void FlashSaleButton::SetActive(bool isFlashSaleStarted) {
    GetObject().SetActive(isFlashSaleStarted);
    if (tween) tween->SetActiveAnimation(isFlashSaleStarted);
}
