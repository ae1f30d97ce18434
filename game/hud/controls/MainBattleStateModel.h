#pragma once

#include "game/ui/binding/ModelBase.h"

class IProfile;

class IMainBattleStateModel : public virtual IModelBase {
public:
    /// Never true while the profile's cruise control option is off.
    virtual bool CruiseControlIsOn() const = 0;
    virtual void SetCruiseControlIsOn(bool on) = 0;
};

/// Toggles cruise control on its input action.
class MainBattleStateModel : public ModelBase, public IMainBattleStateModel, public engine::Tickable {
public:
    explicit MainBattleStateModel(IProfile& profile) : profile(profile) {}

    bool CruiseControlIsOn() const override;
    void SetCruiseControlIsOn(bool on) override { Set(cruiseControlIsOn, on, "CruiseControlIsOn"); }
    void Tick() override;

private:
    IProfile& profile;
    bool cruiseControlIsOn = false;
};
