#pragma once

#include "game/app/Dispatcher.h"
#include "game/hud/Widgets.h"

/// The controls of the HUD in the groups that the battle tutorial introduces one by one. The static members need a HUD.
class GUIControlGroups : public engine::Component {
    ENGINE_CLASS(GUIControlGroups)
public:
    static const ObjectList& MoveJoystick() { return instance->moveJoystick; }
    static const ObjectList& UpDownJoystick() { return instance->upDownJoystick; }
    static const ObjectList& PrimaryFireBtn() { return instance->primaryFireBtn; }
    static const ObjectList& GunSight() { return instance->gunSight; }
    static void SetActiveEverything(bool active);

protected:
    void OnCreate() override;

private:
    void OnMainVehicleAppeared(EventId, EventInfo*);

    inline static engine::Handle<GUIControlGroups> instance;

    ObjectList moveJoystick, upDownJoystick, primaryFireBtn, gunSight;
    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
