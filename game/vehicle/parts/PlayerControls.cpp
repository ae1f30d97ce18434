/*
 * Turns keys, axes and double taps into driving axes, a decision to fire and the use of a
 * consumable. Each axis getter goes through CachedAxis with a cache of its own, while the fire and
 * consumable checks keep nothing and poll InputWrapper when called.
 */
#include "game/vehicle/parts/PlayerControls.h"

#include "game/model/IProfile.h"
#include "game/ui/input/InputWrapper.h"
#include "game/ui/input/KeymapActions.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

namespace {

float CachedAxis(CachedValueFrame<float>& cache, const ActionName& action) {
    return cache.IsUpdated() ? cache.LastValue : cache.GetUpdatedValue(InputWrapper::GetAxis(action));
}

}  // namespace

float PlayerControls::XAxisControl() {
    return CachedAxis(cachedXAxisControl, KeymapActions::TURN_LEFT_RIGHT);
}

float PlayerControls::YAxisControl() {
    return CachedAxis(cachedYAxisControl, KeymapActions::MOVE_FORWARD_BACKWARD);
}

float PlayerControls::XAxisAltControl() {
    return CachedAxis(cachedXAxisAltControl, KeymapActions::STRAFE_LEFT_RIGHT);
}

float PlayerControls::YAxisAltControl() {
    return CachedAxis(cachedYAxisAltControl, KeymapActions::TURN_UP_DOWN);
}

bool PlayerControls::FireButtonPressed(bool continuousFire, const IProfile& profile) {
    const bool pressed = continuousFire ? InputWrapper::GetButton(KeymapActions::FIRE_PRIMARY)
                                        : InputWrapper::GetButtonDown(KeymapActions::FIRE_PRIMARY);
    // The profile is asked first, so no double tap is polled while the option is off. A tap counts
    // whatever `continuousFire` says.
    return pressed || (profile.FireOnDoubleTap() && InputWrapper::GetDoubleTap());
}

void PlayerControls::ReadConsumableKeys(VehicleController& vehicle) {
    int slot = 0;
    // Slots count from 0, so the third key uses slot 2. The first pressed key in this order wins:
    // the return skips the later keys and the super weapon.
    for (const ActionName* key : {&KeymapActions::USE_CONSUMABLE_1, &KeymapActions::USE_CONSUMABLE_2,
                                  &KeymapActions::USE_CONSUMABLE_3}) {
        if (InputWrapper::GetButtonDown(*key)) {
            vehicle.UseConsumableOrSuperWeaponByIndex(slot);
            return;
        }
        ++slot;
    }
    if (InputWrapper::GetButtonDown(KeymapActions::USE_SUPER_WEAPON)) vehicle.UseSuperWeapon();
}
