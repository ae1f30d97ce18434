/*
 * Switches groups of HUD objects on and off through a static instance, which OnCreate sets before
 * the accessors can be used. The gun sight starts hidden and is shown when the main vehicle
 * appears, except in the battle tutorial.
 */
#include "game/hud/controls/GUIControlGroups.h"

#include "game/model/IProfile.h"
#include "game/util/MiscTools.h"

ENGINE_MEMBERS(GUIControlGroups, engine::Component) {
    members.Field("moveJoystick", &GUIControlGroups::moveJoystick);
    members.Field("upDownJoystick", &GUIControlGroups::upDownJoystick);
    members.Field("primaryFireBtn", &GUIControlGroups::primaryFireBtn);
    members.Field("gunSight", &GUIControlGroups::gunSight);
    members.Service(&GUIControlGroups::profile);
}

void GUIControlGroups::OnCreate() {
    instance = this;
    MiscTools::SetObjectsActivity(gunSight, false);
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &GUIControlGroups::OnMainVehicleAppeared});
}

void GUIControlGroups::OnMainVehicleAppeared(EventId, EventInfo*) {
    if (!profile->IsBattleTutorial()) MiscTools::SetObjectsActivity(gunSight, true);
}

void GUIControlGroups::SetActiveEverything(bool active) {
    // The accessors return references to the members, so these pointers lead to the groups
    // themselves and no list is copied.
    for (const ObjectList* group : {&MoveJoystick(), &UpDownJoystick(), &PrimaryFireBtn(), &GunSight()})
        MiscTools::SetObjectsActivity(*group, active);
}
