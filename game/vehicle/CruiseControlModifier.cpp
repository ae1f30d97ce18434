/*
 * Turns input into 1 while the shared model's flag is set: -0.5 still does, -0.6 clears it.
 */
#include "game/vehicle/CruiseControlModifier.h"

#include "game/hud/controls/MainBattleStateModel.h"

float VehicleOptions::CruiseControlModifier::ModifyValue(float value) {
    if (!mainBattleStateModel.CruiseControlIsOn()) return value;
    if (value >= DISABLING_THRESHOLD) return 1;
    mainBattleStateModel.SetCruiseControlIsOn(false);
    return value;
}
