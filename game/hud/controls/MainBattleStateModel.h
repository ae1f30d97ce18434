#pragma once

#include "game/app/Dispatcher.h"
#include "game/ui/binding/ModelBase.h"

class IProfile;

class IMainBattleStateModel : public virtual IModelBase {
public:
    /// Never true while the profile's cruise control option is off.
    virtual bool CruiseControlIsOn() const = 0;
    virtual void SetCruiseControlIsOn(bool on) = 0;
};

/// Toggles cruise control on its input action, and ends it with the vehicle.
class MainBattleStateModel : public ModelBase, public IMainBattleStateModel, public engine::Tickable {
public:
    explicit MainBattleStateModel(IProfile& profile);

    bool CruiseControlIsOn() const override;
    void SetCruiseControlIsOn(bool on) override { Set(cruiseControlIsOn, on, "CruiseControlIsOn"); }
    void Tick() override;

private:
    void OnVehicleKilled(EventId, EventInfo* info);

    IProfile& profile;
    bool cruiseControlIsOn = false;
    Dispatcher::Subscriptions subscriptions;
};
