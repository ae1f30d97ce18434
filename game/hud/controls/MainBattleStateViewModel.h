/*
 * Mirrors the model's cruise control state in a field of its own, so that a change can be
 * announced to the bindings.
 */
#pragma once

#include "game/hud/controls/MainBattleStateModel.h"
#include "game/ui/binding/ViewModelBase.h"

/// The cruise control sign of the HUD.
class MainBattleStateViewModel : public ViewModelBase {
    ENGINE_CLASS(MainBattleStateViewModel)
public:
    explicit MainBattleStateViewModel(IMainBattleStateModel& model) : mainBattleStateModel(&model) {}

    bool CruiseControlIsOn() const { return cruiseControlIsOn; }
    void SetCruiseControlIsOn(bool on) { Set(cruiseControlIsOn, on, "CruiseControlIsOn"); }
    // Reads through the model's getter, so the copy becomes false if the profile's option is off
    // at that moment.
    void UpdateCruiseControlState() { SetCruiseControlIsOn(mainBattleStateModel->CruiseControlIsOn()); }

private:
    IMainBattleStateModel* mainBattleStateModel;
    bool cruiseControlIsOn = false;
};
