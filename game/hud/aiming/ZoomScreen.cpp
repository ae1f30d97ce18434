/*
 * Shows the scope overlay as ZoomStateChanged demands, and hides it when the player's own vehicle
 * is killed or the battle ends.
 */
#include "game/hud/aiming/ZoomScreen.h"

#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"

ENGINE_MEMBERS(ZoomScreen, InterfaceModuleBase) {
    members.Operation("HideScreen", &ZoomScreen::HideScreen);
}

void ZoomScreen::OnCreate() {
    InterfaceModuleBase::OnCreate();
    // Follows the base's OnCreate, so the overlay is hidden even if the template's initial state
    // has just shown it.
    HideScreen();
    subscriptions.Add(EventId::ZoomStateChanged, {this, &ZoomScreen::OnZoomStateChanged});
    subscriptions.Add(EventId::VehicleKilled, {this, &ZoomScreen::OnVehicleKilled});
    subscriptions.Add(EventId::BattleEnd, {this, &ZoomScreen::Hide});
}

void ZoomScreen::OnZoomStateChanged(EventId, EventInfo* info) {
    SetActive(info->As<SwitchEvent>().isOn);
}

void ZoomScreen::OnVehicleKilled(EventId, EventInfo* info) {
    if (info->As<KillEvent>().victimId == BattleController::MyPlayerId()) HideScreen();
}
