/*
 * Gives HUD parts their common way of being shown and hidden. The template decides whether the
 * initial state is applied on creation, on start or both, and which events then call Show or Hide.
 * These handlers all end in the virtual SetActive, so an override sees each change.
 */
#include "game/hud/InterfaceModuleBase.h"

#include "engine/scene/SceneObject.h"
#include "game/app/Events.h"
#include "game/model/IProfile.h"

ENGINE_MEMBERS(InterfaceModuleBase, engine::Component) {
    members.Field("initialState", &InterfaceModuleBase::initialState);
    members.Field("setInitialStateOnAwake", &InterfaceModuleBase::setInitialStateOnAwake);
    members.Field("setInitialStateOnStart", &InterfaceModuleBase::setInitialStateOnStart);
    members.Field("eventsToHide", &InterfaceModuleBase::eventsToHide);
    members.Field("eventsToShow", &InterfaceModuleBase::eventsToShow);
    members.Operation("SetActive", &InterfaceModuleBase::SetActive);
    members.Service(&InterfaceModuleBase::profile);
}

void InterfaceModuleBase::OnCreate() {
    if (setInitialStateOnAwake) SetActive(initialState);
    for (const EventId id : eventsToShow)
        subscriptions.Add(id, {this, &InterfaceModuleBase::Show});
    for (const EventId id : eventsToHide)
        subscriptions.Add(id, {this, &InterfaceModuleBase::Hide});
}

void InterfaceModuleBase::OnStart() {
    if (setInitialStateOnStart) SetActive(initialState);
}

bool InterfaceModuleBase::IsActive() const {
    return GetObject().IsActive();
}

void InterfaceModuleBase::SetActive(bool active) {
    GetObject().SetActive(active);
    // Comes after the object was switched, so that an override which asks IsActive gets the new
    // state.
    AfterStateChange();
}

void InterfaceModuleBase::HideWhileWindowIsShown(EventId, EventInfo* info) {
    // Inverts the event: an opened window hides the module, and a closed one shows it, whatever
    // had hidden it before.
    SetActive(!info->As<SwitchEvent>().isOn);
}
