// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The state of the battle that the top panel shows.
class MainBattleStateModel {
public:
    bool CruiseControlIsOn() const { return false; }
    void SetCruiseControlIsOn(bool) {}
};
