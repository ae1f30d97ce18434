#include "game/hud/controls/MainBattleStateModel.h"

#include "game/model/IProfile.h"
#include "game/ui/input/InputWrapper.h"
#include "game/ui/input/KeymapActions.h"

bool MainBattleStateModel::CruiseControlIsOn() const {
    return cruiseControlIsOn && profile.CruiseControl();
}

void MainBattleStateModel::Tick() {
    if (profile.CruiseControl() && InputWrapper::GetButtonDown(KeymapActions::CRUISE_CONTROL))
        SetCruiseControlIsOn(!cruiseControlIsOn);
}
