/*
 * Registers the operation and the controller service of the button that starts a test flash sale.
 */
#include "game/economy/offers/TestFlashSaleButton.h"

#include "game/ui/tweens/TweenBase.h"

ENGINE_MEMBERS(TestFlashSaleButton, engine::Component) {
    members.Operation("TestFlashSale", &TestFlashSaleButton::TestFlashSale);
    members.Service(&TestFlashSaleButton::controller);
}
